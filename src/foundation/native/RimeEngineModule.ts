import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface NativeComposition {
  preedit: string;
  cursorPosition: number;
  /** The part that is not converted yet; -1 when there is none. */
  selectionStart: number;
  selectionEnd: number;
}

export interface NativeCandidate {
  text: string;
  comment: string;
  /** In the engine's whole list. Some engines leave it out. */
  index?: number;
}

/**
 * A session after a key. Fill every member: where one is null, as some engines have it for what
 * stays as it was, the keyboard keeps the old value.
 */
export interface NativeKeyResult {
  /** For the field; empty when nothing is finished. */
  commit: string | null;
  isComposing: boolean;
  /** False only for a backspace that found nothing to delete. */
  consumed: boolean;
  input: string;
  /** Some engines give its text alone, or nothing. */
  composition?: NativeComposition | string | null;
  /** The first page of the whole list. */
  candidates: NativeCandidate[];
  highlightedIndex: number;
  /** Syllables to choose from on the nine keys, divided by "|". */
  composerSplits: string;
  composerConfirmed: string;
  pageNo: number;
  isLastPage: boolean;
}

/** Turns a Japanese kana into its next form: plain, voiced, small. */
export const RIME_KEY_F24 = 0xffd5;

/**
 * The composition engine, librime. Calls take effect in the order in which they were made,
 * and a failure is told by the code. Without this module, the keyboard inserts the letters as
 * they are typed.
 *
 * A session starts with `talvoran_empty`, a schema without words. Then the keyboard selects
 * `en_US_qwerty`, `ja_JP_kana_12key_flick`, `ko_KR_dubeolsik`, `zh_CN_pinyin_9key`,
 * `zh_CN_pinyin_full` or `zh_TW_pinyin_full`. README.md beside this file says how to pack them, and
 * `RimeSession.ts` in `phone/process/composing/` shows what each result contains.
 */
export interface RimeEngineModuleSpec extends TurboModule {
  initialize(
    config: { schemaIds: string[]; candidatePageSize: number } | null,
  ): Promise<NativeResult<boolean>>;
  createSession(): Promise<NativeResult<string>>;
  destroySession(sessionId: string): Promise<NativeResult>;
  setSchema(sessionId: string, schemaId: string): Promise<NativeResult>;
  processChar(sessionId: string, character: string): Promise<NativeResult<NativeKeyResult>>;
  processKeyCode(
    sessionId: string,
    keyCode: number,
    modifiers: number,
  ): Promise<NativeResult<NativeKeyResult>>;
  processBackspace(sessionId: string): Promise<NativeResult<NativeKeyResult>>;
  /** Commits the composition as typed. */
  processReturn(sessionId: string): Promise<NativeResult<NativeKeyResult>>;
  /** Ends the composition without a commit. */
  processEscape(sessionId: string): Promise<NativeResult<NativeKeyResult>>;
  setInput(sessionId: string, text: string): Promise<NativeResult<NativeKeyResult>>;
  getInput(sessionId: string): Promise<NativeResult<string>>;
  selectCandidate(sessionId: string, index: number): Promise<NativeResult<NativeKeyResult>>;
  getCandidates(
    sessionId: string,
    offset: number,
    count: number,
  ): Promise<NativeResult<{ candidates: NativeCandidate[]; hasMore: boolean }>>;
  /** The index counts the pieces of `composerSplits`. */
  confirmT9Syllable(
    sessionId: string,
    syllableIndex: number,
  ): Promise<NativeResult<NativeKeyResult>>;
}

/** Only the keyboard has it. */
export const RimeEngineModule = TurboModuleRegistry.get<RimeEngineModuleSpec>("RimeEngineModule");
