import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface NativeComposition {
  preedit: string;
  cursorPosition: number;
  /**
   * Start and end of the part of the preedit that isn't converted yet. If there is none, they are
   * equal or both -1.
   */
  selectionStart: number;
  selectionEnd: number;
}

export interface NativeCandidate {
  text: string;
  comment: string;
  /** Index in the full list of candidates. Some engines omit it. */
  index?: number;
}

/**
 * State of the composition after a key press. Set every member: the keyboard treats null as
 * "unchanged", because some engines return null for unchanged values.
 */
export interface NativeKeyResult {
  /** Text to insert into the text field. Empty if the engine has nothing to commit. */
  commit: string | null;
  isComposing: boolean;
  /** False only for a Backspace press that had nothing to delete. */
  consumed: boolean;
  input: string;
  /** Some engines return the preedit as a plain string, or omit it. */
  composition?: NativeComposition | string | null;
  /** The first page of candidates. */
  candidates: NativeCandidate[];
  highlightedIndex: number;
  /** The syllables that the user can choose from in the nine-key layout, separated by "|". */
  composerSplits: string;
  composerConfirmed: string;
  pageNo: number;
  isLastPage: boolean;
}

/** Key code that changes the last Japanese kana to its next form, such as voiced or small. */
export const RIME_KEY_F24 = 0xffd5;

/**
 * The librime engine, which composes text from typed letters, for example Chinese characters from
 * pinyin. Calls must take effect in order. Failures are reported through the code of the result.
 * Without this module, the keyboard inserts letters as they are typed.
 *
 * Each session starts with `talvoran_empty`, a schema without a dictionary. The keyboard then
 * selects `en_US_qwerty`, `ja_JP_kana_12key_flick`, `ko_KR_dubeolsik`, `zh_CN_pinyin_9key`,
 * `zh_CN_pinyin_full` or `zh_TW_pinyin_full`. README.md in this folder explains how to bundle the
 * schemas. `RimeSession.ts` in `phone/process/composing/` shows what each result contains.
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
  /** Commits the composing text without converting it any further. */
  processReturn(sessionId: string): Promise<NativeResult<NativeKeyResult>>;
  /** Discards the composing text. */
  processEscape(sessionId: string): Promise<NativeResult<NativeKeyResult>>;
  setInput(sessionId: string, text: string): Promise<NativeResult<NativeKeyResult>>;
  getInput(sessionId: string): Promise<NativeResult<string>>;
  selectCandidate(sessionId: string, index: number): Promise<NativeResult<NativeKeyResult>>;
  getCandidates(
    sessionId: string,
    offset: number,
    count: number,
  ): Promise<NativeResult<{ candidates: NativeCandidate[]; hasMore: boolean }>>;
  /** Selects one of the syllables in `composerSplits`, by its index. */
  confirmT9Syllable(
    sessionId: string,
    syllableIndex: number,
  ): Promise<NativeResult<NativeKeyResult>>;
}

/** Only the keyboard needs this module, so it may be null in the main app. */
export const RimeEngineModule = TurboModuleRegistry.get<RimeEngineModuleSpec>("RimeEngineModule");
