import type { Accounts } from "../Accounts";
import { isRecord, type JsonRecord } from "../json";
import { fitIntoText, type Place } from "./fitIntoText";
import { Listener, wordsOf } from "./Listener";
import { Recogniser, RecogniserMissing } from "./Recogniser";
import type { Grammar, HeardWord } from "./recogniserMessages";
import { rewrite, rewriteGrammar } from "./rewrite";
import { SHOPPING_LIST_GRAMMAR, writeShoppingList } from "./shoppingList";
import { TRANSLATION_GRAMMAR, translate } from "./translate";
import { writeSentences } from "./writeSentences";

export type Mode = "transcript" | "translation" | "ask_anything";

export interface DictationOptions {
  mode: Mode;
  /** For "ask_anything". */
  selectedText: string;
  /** For "translation". */
  outputLanguage: string;
}

export interface Question {
  account: string;
  audioId: string;
  listener: Listener;
  wish: DictationOptions;
  place: Place;
  /** When the speaker had stopped, on the clock of `performance`. */
  since: number;
  /** The text that a test wants, whatever was said. */
  given: string | undefined;
}

export interface Answer {
  text: string;
  /** What was heard and done, for the apps' own records. */
  debug: JsonRecord;
}

export const UNREADABLE = "Transcript failed to load";

/** What the apps show when a recording gets no answer. */
export const reasonOf = (error: unknown): string =>
  error instanceof RecogniserMissing
    ? "Speech recognition is not installed on this server"
    : UNREADABLE;

/** From a recording to the text that the person wanted. */
export class Dictation {
  readonly recogniser = new Recogniser();

  constructor(private readonly accounts: Accounts) {}

  listen(): Listener {
    return new Listener(this.recogniser);
  }

  /** Throws `RecogniserMissing` where there is none. */
  async answer(question: Question): Promise<Answer> {
    const { account, audioId, listener, wish, place, since, given } = question;
    const heard = given === undefined ? await listener.end((words) => grammarFor(wish, words)) : [];
    const recognised = performance.now();
    const terms = this.accounts.dictionary(account).map((word) => word.term);
    const { text, action } =
      given === undefined
        ? carryOut(wish, heard, place, terms)
        : { text: given, action: "set by control" };
    this.accounts.countResult(account, audioId, text, listener.seconds);
    return {
      text,
      debug: {
        audio_id: audioId,
        recognised: wordsOf(heard),
        action,
        audio_seconds: listener.seconds,
        recognise_ms: Math.round(recognised - since),
        answer_ms: Math.round(performance.now() - since),
      },
    };
  }
}

export function readWish(mode: unknown, parameters: unknown): DictationOptions {
  const { selected_text, output_language } = isRecord(parameters) ? parameters : {};
  return {
    mode: mode === "translation" || mode === "ask_anything" ? mode : "transcript",
    selectedText: typeof selected_text === "string" ? selected_text : "",
    outputLanguage: typeof output_language === "string" ? output_language : "",
  };
}

function grammarFor({ mode, selectedText }: DictationOptions, words: string): Grammar | undefined {
  if (mode === "translation") return TRANSLATION_GRAMMAR;
  if (mode === "transcript" && /\b(shopping|list)\b/.test(words)) return SHOPPING_LIST_GRAMMAR;
  return mode === "ask_anything" && selectedText ? rewriteGrammar(selectedText) : undefined;
}

function carryOut(wish: DictationOptions, heard: HeardWord[], place: Place, terms: string[]) {
  const sentences = writeSentences(heard, terms);
  const words = heard.map((word) => word.text);
  if (wish.mode === "translation") {
    const translation = translate(words, wish.outputLanguage);
    const text = fitIntoText(place, translation || sentences, terms);
    return { text, action: translation ? "translated" : "not translated" };
  }
  if (wish.mode === "ask_anything" && wish.selectedText) {
    const text = rewrite(words, wish.selectedText);
    return text === null
      ? { text: wish.selectedText, action: "unchanged" }
      : { text, action: "rewritten" };
  }
  const text = writeShoppingList(words.join(" ")) ?? sentences;
  return { text: fitIntoText(place, text, terms), action: "dictated" };
}
