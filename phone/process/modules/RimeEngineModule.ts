import type { NativeResult } from "../../../src/foundation/native/NativeResult";
import type { RimeEngineModuleSpec } from "../../../src/foundation/native/RimeEngineModule";
import type { RimeSession } from "../composing/RimeSession";
import { startLibrime } from "../composing/startLibrime";

const ENGINE_START_ERROR_CODE = 1;
const ENGINE_NOT_STARTED_ERROR_CODE = 2;
const SESSION_NOT_FOUND_ERROR_CODE = 3;
const SCHEMA_NOT_FOUND_ERROR_CODE = 4;
const UNSUPPORTED_KEY_ERROR_CODE = 5;

const F24_KEY_CODE = 0xffd5;

/** The composition sessions of one app. */
export class RimeEngineModule implements RimeEngineModuleSpec {
  #createRimeSession: (() => RimeSession) | null = null;
  readonly #sessions = new Map<string, RimeSession>();
  #sessionCount = 0;

  async initialize(): Promise<NativeResult<boolean>> {
    try {
      this.#createRimeSession = await startLibrime();
      return createSuccessResult(true);
    } catch (error) {
      return createFailureResult(ENGINE_START_ERROR_CODE, String(error));
    }
  }

  async createSession(): Promise<NativeResult<string>> {
    if (!this.#createRimeSession)
      return createFailureResult(ENGINE_NOT_STARTED_ERROR_CODE, "The engine has not started.");
    const session = String(++this.#sessionCount);
    this.#sessions.set(session, this.#createRimeSession());
    return createSuccessResult(session);
  }

  async destroySession(session: string) {
    this.#sessions.get(session)?.close();
    this.#sessions.delete(session);
    return createSuccessResult();
  }

  async setSchema(session: string, id: string) {
    return this.#withSession(session, (rimeSession) =>
      rimeSession.setSchema(id)
        ? createSuccessResult()
        : createFailureResult(SCHEMA_NOT_FOUND_ERROR_CODE, `There is no schema "${id}".`),
    );
  }

  async processChar(session: string, character: string) {
    return this.#processKey(session, (rimeSession) => rimeSession.typeCharacter(character));
  }

  async processKeyCode(session: string, code: number, modifiers: number) {
    if (code !== F24_KEY_CODE || modifiers !== 0)
      return createFailureResult(
        UNSUPPORTED_KEY_ERROR_CODE,
        `The only supported key is F24 without modifiers, not key code ${code}.`,
      );
    return this.#processKey(session, (rimeSession) => rimeSession.cycleKanaForm());
  }

  async processBackspace(session: string) {
    return this.#processKey(session, (rimeSession) => rimeSession.backspace());
  }

  async processReturn(session: string) {
    return this.#processKey(session, (rimeSession) => rimeSession.commitPreedit());
  }

  async processEscape(session: string) {
    return this.#processKey(session, (rimeSession) => rimeSession.cancelComposition());
  }

  async setInput(session: string, text: string) {
    return this.#processKey(session, (rimeSession) => rimeSession.setInput(text));
  }

  async getInput(session: string) {
    return this.#withSession(session, (rimeSession) => createSuccessResult(rimeSession.input));
  }

  async selectCandidate(session: string, index: number) {
    return this.#processKey(session, (rimeSession) => rimeSession.selectCandidate(index));
  }

  async getCandidates(session: string, offset: number, count: number) {
    return this.#withSession(session, (rimeSession) =>
      createSuccessResult(rimeSession.getCandidates(offset, count)),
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
    return this.#withSession(session, (rimeSession) => createSuccessResult(action(rimeSession)));
  }

  #withSession<Data>(
    session: string,
    callback: (rimeSession: RimeSession) => NativeResult<Data>,
  ): NativeResult<Data> {
    const rimeSession = this.#sessions.get(session);
    return rimeSession
      ? callback(rimeSession)
      : createFailureResult(SESSION_NOT_FOUND_ERROR_CODE, "There is no such session.");
  }
}

const createSuccessResult = <Data>(data?: Data): NativeResult<Data> => ({
  code: 0,
  message: "",
  data,
});

const createFailureResult = (code: number, message: string): NativeResult<never> => ({
  code,
  message,
});
