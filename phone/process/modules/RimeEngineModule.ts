import type { NativeResult } from "../../../src/foundation/native/NativeResult";
import type { RimeEngineModuleSpec } from "../../../src/foundation/native/RimeEngineModule";
import type { Composer } from "../composing/Composer";
import { startLibrime } from "../composing/startLibrime";

const CANNOT_START = 1;
const NOT_STARTED = 2;
const NO_SESSION = 3;
const NO_SCHEMA = 4;
const UNKNOWN_KEY = 5;

const F24 = 0xffd5;

/** One app's sessions with librime. */
export class RimeEngineModule implements RimeEngineModuleSpec {
  #begin: (() => Composer) | null = null;
  readonly #sessions = new Map<string, Composer>();
  #opened = 0;

  async initialize(): Promise<NativeResult<boolean>> {
    try {
      this.#begin = await startLibrime();
      return success(true);
    } catch (error) {
      return failure(CANNOT_START, String(error));
    }
  }

  async createSession(): Promise<NativeResult<string>> {
    if (!this.#begin) return failure(NOT_STARTED, "The engine has not started.");
    const session = String(++this.#opened);
    this.#sessions.set(session, this.#begin());
    return success(session);
  }

  async destroySession(session: string) {
    this.#sessions.get(session)?.close();
    this.#sessions.delete(session);
    return success();
  }

  async setSchema(session: string, id: string) {
    return this.#with(session, (composer) =>
      composer.setSchema(id)
        ? success()
        : failure(NO_SCHEMA, `This phone cannot compose with "${id}".`),
    );
  }

  async processChar(session: string, character: string) {
    return this.#key(session, (composer) => composer.type(character));
  }

  async processKeyCode(session: string, code: number, modifiers: number) {
    if (code !== F24 || modifiers !== 0) return failure(UNKNOWN_KEY, `No schema has key ${code}.`);
    return this.#key(session, (composer) => composer.changeForm());
  }

  async processBackspace(session: string) {
    return this.#key(session, (composer) => composer.backspace());
  }

  async processReturn(session: string) {
    return this.#key(session, (composer) => composer.commitAsTyped());
  }

  async processEscape(session: string) {
    return this.#key(session, (composer) => composer.cancel());
  }

  async setInput(session: string, text: string) {
    return this.#key(session, (composer) => composer.setInput(text));
  }

  async getInput(session: string) {
    return this.#with(session, (composer) => success(composer.input));
  }

  async selectCandidate(session: string, index: number) {
    return this.#key(session, (composer) => composer.choose(index));
  }

  async getCandidates(session: string, offset: number, count: number) {
    return this.#with(session, (composer) => success(composer.candidates(offset, count)));
  }

  async confirmT9Syllable(session: string, index: number) {
    return this.#key(session, (composer) => composer.chooseSyllable(index));
  }

  disconnect(): void {
    for (const composer of this.#sessions.values()) composer.close();
    this.#sessions.clear();
  }

  #key(session: string, press: (composer: Composer) => ReturnType<Composer["type"]>) {
    return this.#with(session, (composer) => success(press(composer)));
  }

  #with<Data>(
    session: string,
    use: (composer: Composer) => NativeResult<Data>,
  ): NativeResult<Data> {
    const composer = this.#sessions.get(session);
    return composer ? use(composer) : failure(NO_SESSION, "There is no such session.");
  }
}

const success = <Data>(data?: Data): NativeResult<Data> => ({ code: 0, message: "", data });

const failure = (code: number, message: string): NativeResult<never> => ({ code, message });
