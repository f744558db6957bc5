import type { NativeResult } from "../../foundation/native/NativeResult";
import {
  type NativeKeyResult,
  RimeEngineModule,
  type RimeEngineModuleSpec,
} from "../../foundation/native/RimeEngineModule";
import { EMPTY_COMPOSITION, type InputMethodComposition } from "./inputMethodEngineState";

export const RIME_PAGE_SIZE = 16;

/** What is composed after a key, and the text that the key has finished. */
export interface InputMethodEngineResult extends NativeKeyResult {
  commit: string;
  composition: InputMethodComposition;
}

type KeyOperation =
  | "processChar"
  | "processKeyCode"
  | "processBackspace"
  | "processReturn"
  | "processEscape"
  | "setInput"
  | "selectCandidate"
  | "confirmT9Syllable";

type KeyOperations = Record<
  KeyOperation,
  (session: string, ...args: never[]) => Promise<NativeResult<NativeKeyResult>>
>;
type WithoutSession<Args> = Args extends [string, ...infer Others] ? Others : never;

/** The keyboard's one session with the phone's composition engine. */
export class EngineSession {
  #start: Promise<boolean> | null = null;
  #session: string | null = null;
  #schemaId: string | null = null;
  /** Not even an answer that never came has left anything in it. */
  #isEmpty = true;

  get isOpen(): boolean {
    return this.#session !== null;
  }

  /** It may take long the first time. A start that failed is tried again. */
  start(): Promise<boolean> {
    this.#start ??= this.#begin();
    return this.#start;
  }

  async #begin(): Promise<boolean> {
    const config = { schemaIds: ["talvoran_empty"], candidatePageSize: RIME_PAGE_SIZE };
    const { data } = await ask("initialize", (engine) => engine.initialize(config));
    if (data !== true) this.#start = null;
    return data === true;
  }

  async open(schemaId: string): Promise<void> {
    await this.close();
    this.#schemaId = schemaId;
    const { data: session } = await ask("createSession", (engine) => engine.createSession());
    if (session === undefined) return;
    this.#session = session;
    this.#isEmpty = true;
    const { code } = await ask("setSchema", (engine) => engine.setSchema(session, schemaId));
    if (code !== 0) await this.#destroy();
  }

  async close(): Promise<void> {
    this.#schemaId = null;
    await this.#destroy();
  }

  async #destroy(): Promise<void> {
    const session = this.#session;
    this.#session = null;
    if (session) await ask("destroySession", (engine) => engine.destroySession(session));
  }

  /** Makes sure that the next key begins a word, also after the engine has failed. */
  async clear(): Promise<void> {
    if (!this.#schemaId || (this.isOpen && this.#isEmpty)) return;
    const isCleared = (await this.press("processEscape"))?.isComposing === false;
    if (!isCleared) await this.open(this.#schemaId);
  }

  /** Null when the engine has refused the key. */
  async press<Operation extends KeyOperation>(
    operation: Operation,
    ...args: WithoutSession<Parameters<RimeEngineModuleSpec[Operation]>>
  ): Promise<InputMethodEngineResult | null> {
    const session = this.#session;
    if (!session) return null;
    this.#isEmpty = false;
    const { data } = await ask(operation, (engine: KeyOperations) =>
      engine[operation](session, ...(args as never[])),
    );
    this.#isEmpty = data?.isComposing === false;
    return data ? normaliseEngineResult(data) : null;
  }

  async getPage(page: number) {
    const session = this.#session;
    if (!session) return null;
    const { data } = await ask("getCandidates", (engine) =>
      engine.getCandidates(session, page * RIME_PAGE_SIZE, RIME_PAGE_SIZE),
    );
    return data ?? null;
  }
}

/** Also a call that was rejected is answered with a code. */
async function ask<Data>(
  operation: string,
  call: (engine: RimeEngineModuleSpec) => Promise<NativeResult<Data>>,
): Promise<NativeResult<Data>> {
  const failed = (error: unknown) => ({ code: -1, message: String(error) });
  const answer = RimeEngineModule
    ? await call(RimeEngineModule).catch(failed)
    : failed("This phone has no engine.");
  const { code, message } = answer;
  if (code === 0) return answer;
  console.error(`[InputMethodEngineService] ${operation} failed:`, code, message);
  // Whatever it has brought along is no answer.
  return { code, message };
}

/**
 * Some engines give null for what stays as it was, the composition's text alone, and the
 * first page without places.
 */
function normaliseEngineResult(result: NativeKeyResult): InputMethodEngineResult {
  const { commit, composition, candidates, ...others } = result;
  const changed = Object.entries(others).filter(([, value]) => value !== null);
  return {
    ...(Object.fromEntries(changed) as unknown as typeof others),
    commit: commit ?? "",
    composition:
      typeof composition === "string"
        ? { ...EMPTY_COMPOSITION, preedit: composition, cursorPosition: composition.length }
        : (composition ?? EMPTY_COMPOSITION),
    candidates: candidates.map((word, place) => ({ ...word, index: word.index ?? place })),
  };
}
