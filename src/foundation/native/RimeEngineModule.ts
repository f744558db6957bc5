import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface NativeComposition {
  preedit: string;
  cursorPosition: number;
  /** The part of the preedit that isn't converted yet; -1 if there is none. */
  selectionStart: number;
  selectionEnd: number;
}

export interface NativeCandidate {
  text: string;
  comment: string;
  /** Index in the engine's full list of candidates. Some engines leave it out. */
  index?: number;
}

/**
 * State of a session after a key press. Set every member: if one is null, the keyboard keeps its
 * previous value, because some engines return null for everything that hasn't changed.
 */
export interface NativeKeyResult {
  /** Text to insert into the field; empty if no text is finished. */
  commit: string | null;
  isComposing: boolean;
  /** False only for a backspace that had nothing to delete. */
  consumed: boolean;
  input: string;
  /** Some engines return only the preedit as a string, or nothing. */
  composition?: NativeComposition | string | null;
  /** The first page of the full list. */
  candidates: NativeCandidate[];
  highlightedIndex: number;
  /** The syllables that the user can choose from on the nine-key layout, separated by "|". */
  composerSplits: string;
  composerConfirmed: string;
  pageNo: number;
  isLastPage: boolean;
}

/** Key code that changes a Japanese kana to its next form: plain, voiced, small. */
export const RIME_KEY_F24 = 0xffd5;

/**
 * The composition engine, librime. Calls take effect in the order in which they were made, and
 * failures are reported by the code of the result. Without this module, the keyboard inserts
 * letters as they are typed.
 *
 * A session starts with `talvoran_empty`, a schema without words. Then the keyboard selects
 * `en_US_qwerty`, `ja_JP_kana_12key_flick`, `ko_KR_dubeolsik`, `zh_CN_pinyin_9key`,
 * `zh_CN_pinyin_full` or `zh_TW_pinyin_full`. README.md in this folder describes how to pack the
 * schemas, and `RimeSession.ts` in `phone/process/composing/` shows what each result contains.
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
  /** Commits the composing text as typed. */
  processReturn(sessionId: string): Promise<NativeResult<NativeKeyResult>>;
  /** Deletes the composing text. */
  processEscape(sessionId: string): Promise<NativeResult<NativeKeyResult>>;
  setInput(sessionId: string, text: string): Promise<NativeResult<NativeKeyResult>>;
  getInput(sessionId: string): Promise<NativeResult<string>>;
  selectCandidate(sessionId: string, index: number): Promise<NativeResult<NativeKeyResult>>;
  getCandidates(
    sessionId: string,
    offset: number,
    count: number,
  ): Promise<NativeResult<{ candidates: NativeCandidate[]; hasMore: boolean }>>;
  /** `syllableIndex` is the position of the syllable in `composerSplits`. */
  confirmT9Syllable(
    sessionId: string,
    syllableIndex: number,
  ): Promise<NativeResult<NativeKeyResult>>;
}

/** Only the keyboard needs this module, so it may be null in the main app. */
export const RimeEngineModule = TurboModuleRegistry.get<RimeEngineModuleSpec>("RimeEngineModule");
