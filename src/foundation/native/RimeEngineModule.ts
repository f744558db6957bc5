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

/** A session after a key. Some engines give null for numbers and texts that stay as they were. */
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
 * The composition engine. Calls take effect in the order in which they were made,
 * and a failure is told by the code.
 */
export interface RimeEngineModuleSpec extends TurboModule {
  initialize(
    config: { schemaIds: string[]; candidatePageSize: number } | null,
  ): Promise<NativeResult<boolean>>;
  createSession(): Promise<NativeResult<string>>;
  destroySession(session: string): Promise<NativeResult>;
  setSchema(session: string, id: string): Promise<NativeResult>;
  processChar(session: string, character: string): Promise<NativeResult<NativeKeyResult>>;
  processKeyCode(
    session: string,
    code: number,
    modifiers: number,
  ): Promise<NativeResult<NativeKeyResult>>;
  processBackspace(session: string): Promise<NativeResult<NativeKeyResult>>;
  /** Commits the composition as typed. */
  processReturn(session: string): Promise<NativeResult<NativeKeyResult>>;
  /** Ends the composition without a commit. */
  processEscape(session: string): Promise<NativeResult<NativeKeyResult>>;
  setInput(session: string, text: string): Promise<NativeResult<NativeKeyResult>>;
  getInput(session: string): Promise<NativeResult<string>>;
  selectCandidate(session: string, index: number): Promise<NativeResult<NativeKeyResult>>;
  getCandidates(
    session: string,
    offset: number,
    count: number,
  ): Promise<NativeResult<{ candidates: NativeCandidate[]; hasMore: boolean }>>;
  /** The index counts the pieces of `composerSplits`. */
  confirmT9Syllable(session: string, index: number): Promise<NativeResult<NativeKeyResult>>;
}

/** Only the keyboard has it. */
export const RimeEngineModule = TurboModuleRegistry.get<RimeEngineModuleSpec>("RimeEngineModule");
