import type { Accounts } from "../Accounts";
import { isRecord, type JsonRecord } from "../json";
import { fitTextToInsertionPoint, type InsertionPoint } from "./fitTextToInsertionPoint";
import { formatSentences } from "./formatSentences";
import { RecogniserMissingError, RecogniserPool } from "./RecogniserPool";
import { joinWords, RecordingTranscriber } from "./RecordingTranscriber";
import type { Grammar, RecognisedWord } from "./recogniserMessages";
import { createRewriteGrammar, rewriteText } from "./rewrite";
import { formatShoppingList, SHOPPING_LIST_GRAMMAR } from "./shoppingList";
import { TRANSLATION_GRAMMAR, translateSentences } from "./translate";

export type DictationMode = "transcript" | "translation" | "ask_anything";

export interface DictationOptions {
  mode: DictationMode;
  /** The text to rewrite. Only used in the mode "ask_anything". */
  selectedText: string;
  /** The target language. Only used in the mode "translation". */
  outputLanguage: string;
}

export interface DictationRequest {
  accountId: string;
  audioId: string;
  transcriber: RecordingTranscriber;
  options: DictationOptions;
  insertionPoint: InsertionPoint;
  /** When the server received the end of the recording, as a `performance.now()` timestamp. */
  receivedAt: number;
  /** Text to return instead of the recognised speech, if a test has set one. */
  textOverride: string | undefined;
}

export interface DictationResult {
  text: string;
  /**
   * Debug information that the apps store with the recording: the recognised words, the action and
   * the durations.
   */
  debug: JsonRecord;
}

export const TRANSCRIPT_FAILED_MESSAGE = "Transcript failed to load";

/** Returns the error message that the apps display if a recording could not be transcribed. */
export const getDictationErrorMessage = (error: unknown): string =>
  error instanceof RecogniserMissingError
    ? "Speech recognition is not installed on this server"
    : TRANSCRIPT_FAILED_MESSAGE;

/** Transcribes recordings, and formats, translates or rewrites the text for the keyboard. */
export class DictationService {
  readonly recogniserPool = new RecogniserPool();

  constructor(private readonly accounts: Accounts) {}

  createTranscriber(): RecordingTranscriber {
    return new RecordingTranscriber(this.recogniserPool);
  }

  /** Throws a `RecogniserMissingError` if no speech recogniser is installed. */
  async processDictation(request: DictationRequest): Promise<DictationResult> {
    const { accountId, audioId, transcriber, options, insertionPoint, receivedAt, textOverride } =
      request;
    const recognisedWords =
      textOverride === undefined
        ? await transcriber.finish((words) => chooseGrammar(options, words))
        : [];
    const recognisedAt = performance.now();
    const terms = this.accounts.getDictionary(accountId).map((word) => word.term);
    const { text, action } =
      textOverride === undefined
        ? createDictationText(options, recognisedWords, insertionPoint, terms)
        : { text: textOverride, action: "set by control" };
    this.accounts.recordUsage(accountId, audioId, text, transcriber.durationSeconds);
    return {
      text,
      debug: {
        audio_id: audioId,
        recognised: joinWords(recognisedWords),
        action,
        audio_seconds: transcriber.durationSeconds,
        recognise_ms: Math.round(recognisedAt - receivedAt),
        answer_ms: Math.round(performance.now() - receivedAt),
      },
    };
  }
}

export function parseDictationOptions(mode: unknown, parameters: unknown): DictationOptions {
  const { selected_text, output_language } = isRecord(parameters) ? parameters : {};
  return {
    mode: mode === "translation" || mode === "ask_anything" ? mode : "transcript",
    selectedText: typeof selected_text === "string" ? selected_text : "",
    outputLanguage: typeof output_language === "string" ? output_language : "",
  };
}

function chooseGrammar(
  { mode, selectedText }: DictationOptions,
  words: string,
): Grammar | undefined {
  if (mode === "translation") return TRANSLATION_GRAMMAR;
  if (mode === "transcript" && /\b(shopping|list)\b/.test(words)) return SHOPPING_LIST_GRAMMAR;
  return mode === "ask_anything" && selectedText ? createRewriteGrammar(selectedText) : undefined;
}

function createDictationText(
  options: DictationOptions,
  recognisedWords: RecognisedWord[],
  insertionPoint: InsertionPoint,
  terms: string[],
) {
  const sentences = formatSentences(recognisedWords, terms);
  const words = recognisedWords.map((word) => word.text);
  if (options.mode === "translation") {
    const translation = translateSentences(words, options.outputLanguage);
    const text = fitTextToInsertionPoint(insertionPoint, translation || sentences, terms);
    return { text, action: translation ? "translated" : "not translated" };
  }
  if (options.mode === "ask_anything" && options.selectedText) {
    const text = rewriteText(words, options.selectedText);
    return text === null
      ? { text: options.selectedText, action: "unchanged" }
      : { text, action: "rewritten" };
  }
  const text = formatShoppingList(words.join(" ")) ?? sentences;
  return { text: fitTextToInsertionPoint(insertionPoint, text, terms), action: "dictated" };
}
