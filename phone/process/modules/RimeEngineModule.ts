import type { NativeResult } from "../../../src/foundation/native/NativeResult";
import type { RimeEngineModuleSpec } from "../../../src/foundation/native/RimeEngineModule";
import type { RimeSession } from "../composing/RimeSession";
import { startLibrime } from "../composing/startLibrime";

const CANNOT_START = 1;
const NOT_STARTED = 2;
const NO_SESSION = 3;
const NO_SCHEMA = 4;
const UNKNOWN_KEY = 5;

const F24_KEY_CODE = 0xffd5;

/** The composition sessions of one app. */
export class RimeEngineModule implements RimeEngineModuleSpec {
  #createRimeSession: (() => RimeSession) | null = null;
  readonly #sessions = new Map<string, RimeSession>();
  #sessionCount = 0;

  async initialize(): Promise<NativeResult<boolean>> {
    try {
      this.#createRimeSession = await startLibrime();
      return success(true);
    } catch (error) {
      return failure(CANNOT_START, String(error));
    }
  }

  async createSession(): Promise<NativeResult<string>> {
    if (!this.#createRimeSession) return failure(NOT_STARTED, "The engine has not started.");
    const session = String(++this.#sessionCount);
    this.#sessions.set(session, this.#createRimeSession());
    return success(session);
  }

  async destroySession(session: string) {
    this.#sessions.get(session)?.close();
    this.#sessions.delete(session);
    return success();
  }

  async setSchema(session: string, id: string) {
    return this.#withSession(session, (rimeSession) =>
      rimeSession.setSchema(id) ? success() : failure(NO_SCHEMA, `There is no schema "${id}".`),
    );
  }

  async processChar(session: string, character: string) {
    return this.#processKey(session, (rimeSession) => rimeSession.typeCharacter(character));
  }

  async processKeyCode(session: string, code: number, modifiers: number) {
    if (code !== F24_KEY_CODE || modifiers !== 0)
      return failure(
        UNKNOWN_KEY,
        `The only supported key is F24 without modifiers, not key code ${code}.`,
      );
    return this.#processKey(session, (rimeSession) => rimeSession.cycleKanaForm());
  }

  async processBackspace(session: string) {
    return this.#processKey(session, (rimeSession) => rimeSession.backspace());
  }

  async processReturn(session: string) {
    return this.#processKey(session, (rimeSession) => rimeSession.commitAsTyped());
  }

  async processEscape(session: string) {
    return this.#processKey(session, (rimeSession) => rimeSession.cancel());
  }

  async setInput(session: string, text: string) {
    return this.#processKey(session, (rimeSession) => rimeSession.setInput(text));
  }

  async getInput(session: string) {
    return this.#withSession(session, (rimeSession) => success(rimeSession.input));
  }

  async selectCandidate(session: string, index: number) {
    return this.#processKey(session, (rimeSession) => rimeSession.selectCandidate(index));
  }

  async getCandidates(session: string, offset: number, count: number) {
    return this.#withSession(session, (rimeSession) =>
      success(rimeSession.getCandidates(offset, count)),
    );
  }

  async confirmT9Syllable(session: string, index: number) {
    return this.#processKey(session, (rimeSession) => rimeSession.selectSyllable(index));
  }

  disconnect(): void {
    for (const rimeSession of this.#sessions.values()) rimeSession.close();
    this.#sessions.clear();
  }

  #processKey(
    session: string,
    action: (rimeSession: RimeSession) => ReturnType<RimeSession["typeCharacter"]>,
  ) {
    return this.#withSession(session, (rimeSession) => success(action(rimeSession)));
  }

  #withSession<Data>(
    session: string,
    callback: (rimeSession: RimeSession) => NativeResult<Data>,
  ): NativeResult<Data> {
    const rimeSession = this.#sessions.get(session);
    return rimeSession ? callback(rimeSession) : failure(NO_SESSION, "There is no such session.");
  }
}

const success = <Data>(data?: Data): NativeResult<Data> => ({ code: 0, message: "", data });

const failure = (code: number, message: string): NativeResult<never> => ({ code, message });
