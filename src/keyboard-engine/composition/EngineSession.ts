import type { NativeResult } from "../../foundation/native/NativeResult";
import {
  type NativeKeyResult,
  RimeEngineModule,
  type RimeEngineModuleSpec,
} from "../../foundation/native/RimeEngineModule";
import { EMPTY_COMPOSITION, type InputMethodComposition } from "./inputMethodEngineState";

export const RIME_PAGE_SIZE = 16;

/** Result of a key press: the new composition and the committed text (`commit`), if any. */
export interface InputMethodEngineResult extends NativeKeyResult {
  commit: string;
  composition: InputMethodComposition;
}

type EngineOperation =
  | "processChar"
  | "processKeyCode"
  | "processBackspace"
  | "processReturn"
  | "processEscape"
  | "setInput"
  | "selectCandidate"
  | "confirmT9Syllable";

type EngineOperations = Record<
  EngineOperation,
  (session: string, ...args: never[]) => Promise<NativeResult<NativeKeyResult>>
>;
type WithoutSession<Args> = Args extends [string, ...infer OtherArgs] ? OtherArgs : never;

/** The keyboard's only session with the native composition engine. */
export class EngineSession {
  #startPromise: Promise<boolean> | null = null;
  #session: string | null = null;
  #schemaId: string | null = null;
  /**
   * True only if the engine certainly has no composition in progress. False after a failed call,
   * because the engine may have processed it anyway.
   */
  #hasNoComposition = true;

  get isOpen(): boolean {
    return this.#session !== null;
  }

  /** Starts the engine. The first start may be slow. Call this again to retry after a failure. */
  startEngine(): Promise<boolean> {
    this.#startPromise ??= this.#initializeEngine();
    return this.#startPromise;
  }

  async #initializeEngine(): Promise<boolean> {
    const config = { schemaIds: ["talvoran_empty"], candidatePageSize: RIME_PAGE_SIZE };
    const { data } = await callEngine("initialize", (engine) => engine.initialize(config));
    if (data !== true) this.#startPromise = null;
    return data === true;
  }

  async openWithSchema(schemaId: string): Promise<void> {
    await this.close();
    this.#schemaId = schemaId;
    const { data: session } = await callEngine("createSession", (engine) => engine.createSession());
    if (session === undefined) return;
    this.#session = session;
    this.#hasNoComposition = true;
    const { code } = await callEngine("setSchema", (engine) => engine.setSchema(session, schemaId));
    if (code !== 0) await this.#destroySession();
  }

  async close(): Promise<void> {
    this.#schemaId = null;
    await this.#destroySession();
  }

  async #destroySession(): Promise<void> {
    const session = this.#session;
    this.#session = null;
    if (session) await callEngine("destroySession", (engine) => engine.destroySession(session));
  }

  /**
   * Discards the engine's composition, so that the next key starts a new one. If this fails, opens
   * a new session.
   */
  async clearComposition(): Promise<void> {
    if (!this.#schemaId || (this.isOpen && this.#hasNoComposition)) return;
    const isCleared = (await this.runOperation("processEscape"))?.isComposing === false;
    if (!isCleared) await this.openWithSchema(this.#schemaId);
  }

  /** Calls the engine. Resolves to null if there is no session or the engine reports an error. */
  async runOperation<Operation extends EngineOperation>(
    operation: Operation,
    ...args: WithoutSession<Parameters<RimeEngineModuleSpec[Operation]>>
  ): Promise<InputMethodEngineResult | null> {
    const session = this.#session;
    if (!session) return null;
    this.#hasNoComposition = false;
    const { data } = await callEngine(operation, (engine: EngineOperations) =>
      engine[operation](session, ...(args as never[])),
    );
    this.#hasNoComposition = data?.isComposing === false;
    return data ? normaliseEngineResult(data) : null;
  }

  async getCandidatePage(pageNumber: number) {
    const session = this.#session;
    if (!session) return null;
    const { data } = await callEngine("getCandidates", (engine) =>
      engine.getCandidates(session, pageNumber * RIME_PAGE_SIZE, RIME_PAGE_SIZE),
    );
    return data ?? null;
  }
}

/**
 * Calls the engine and logs its errors. Never rejects: if the native call is rejected, resolves to
 * a result with an error code.
 */
async function callEngine<Data>(
  operation: string,
  call: (engine: RimeEngineModuleSpec) => Promise<NativeResult<Data>>,
): Promise<NativeResult<Data>> {
  const createFailure = (error: unknown) => ({ code: -1, message: String(error) });
  const result = RimeEngineModule
    ? await call(RimeEngineModule).catch(createFailure)
    : createFailure("There is no composition engine on this device.");
  const { code, message } = result;
  if (code === 0) return result;
  console.error(`[InputMethodEngineService] ${operation} failed:`, code, message);
  // Omit `data`, because it isn't valid after an error.
  return { code, message };
}

/**
 * Converts the results of all engines to the same format. Some engines return null instead of
 * unchanged values, a string instead of a composition object, or candidates without an index.
 */
function normaliseEngineResult(result: NativeKeyResult): InputMethodEngineResult {
  const { commit, composition, candidates, ...otherFields } = result;
  const changedFields = Object.entries(otherFields).filter(([, value]) => value !== null);
  return {
    ...(Object.fromEntries(changedFields) as unknown as typeof otherFields),
    commit: commit ?? "",
    composition:
      typeof composition === "string"
        ? { ...EMPTY_COMPOSITION, preedit: composition, cursorPosition: composition.length }
        : (composition ?? EMPTY_COMPOSITION),
    candidates: candidates.map((candidate, position) => ({
      ...candidate,
      index: candidate.index ?? position,
    })),
  };
}
