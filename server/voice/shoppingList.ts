import type { Grammar } from "./recogniserMessages";
import { capitalise } from "./words";

const GREETINGS = ["hi", "hello", "hey", "dear", "good morning"];
const CLOSINGS = ["thanks", "thank you", "many thanks", "best wishes", "see you soon", "love"];

/**
 * First names for greetings and closings. In a longer list, the recogniser would confuse similar
 * names.
 */
const FIRST_NAMES = ["nora", "elias", "anna", "emma", "laura", "lisa", "paul", "peter", "thomas"];

/**
 * "Soap", "oil" and "butter" are missing on purpose, because the recogniser would confuse them with
 * "oh" and "oat".
 */
const PRODUCTS =
  "bananas apples oranges lemons grapes tomatoes potatoes onions carrots garlic milk bread cheese yogurt cream eggs rice pasta flour sugar salt pepper chocolate cookies honey jam coffee water juice paper toothpaste".split(
    " ",
  );
const PRODUCT_KINDS =
  "oat soy almond whole white dark green red black brown fresh olive orange apple strawberry toilet sparkling".split(
    " ",
  );

/** Phrases that replace the previous entry: "milk, no, cream" becomes "cream". */
const CORRECTIONS = ["actually", "oh actually", "no", "oh no", "sorry", "i mean", "no wait"];

/** Grammar for messages that contain a shopping list. */
export const SHOPPING_LIST_GRAMMAR: Grammar = {
  greeting: GREETINGS,
  closing: CLOSINGS,
  name: FIRST_NAMES,
  opening: ["here's my shopping list", "here's the shopping list", "here is my shopping list"],
  correction: CORRECTIONS,
  thing: PRODUCTS,
  kind: PRODUCT_KINDS,
  entry: ["[ <kind> ] <thing>"],
  all: [
    "[ <greeting> <name> ] <opening> <entry> ( <entry> | <correction> <entry> ) * [ and <entry> ] [ <closing> [ <name> ] ]",
  ],
};

const joinAsAlternatives = (words: string[]) => `(?:${words.join("|")})`;
const MESSAGE_PATTERN = new RegExp(
  `^(?:(${joinAsAlternatives(GREETINGS)}) (${joinAsAlternatives(FIRST_NAMES)}) )?here(?:'s| is) (my|the) shopping list (.+?)(?: (${joinAsAlternatives(CLOSINGS)})(?: (${joinAsAlternatives(FIRST_NAMES)}))?)?$`,
);
const ENTRY_PATTERN = new RegExp(
  `(${joinAsAlternatives(CORRECTIONS)} )?((?:${joinAsAlternatives(PRODUCT_KINDS)} )?${joinAsAlternatives(PRODUCTS)})(?= |$)`,
  "g",
);

/**
 * Formats a message that contains a shopping list: numbers the entries, and puts the greeting and
 * the closing on separate lines. Returns null for other messages.
 */
export function formatShoppingList(words: string): string | null {
  const [, greeting, recipient, determiner, spokenEntries, closing, sender] =
    MESSAGE_PATTERN.exec(words) ?? [];
  if (!determiner || !spokenEntries) return null;
  const entries: string[] = [];
  for (const [, correction, entry] of spokenEntries.matchAll(ENTRY_PATTERN)) {
    if (correction) entries.pop();
    entries.push(capitalise(entry ?? ""));
  }
  const list = entries.map((entry, index) => `${index + 1}. ${entry}`).join("\n");
  return [
    greeting && `${capitalise(greeting)} ${capitalise(recipient ?? "")},`,
    `Here's ${determiner} shopping list:\n${list}`,
    closing &&
      (sender ? `${capitalise(closing)},\n${capitalise(sender)}` : `${capitalise(closing)}.`),
  ]
    .filter(Boolean)
    .join("\n\n");
}
