import type { Grammar } from "./recogniserMessages";
import { capitalised } from "./words";

const GREETINGS = ["hi", "hello", "hey", "dear", "good morning"];
const CLOSINGS = ["thanks", "thank you", "many thanks", "best wishes", "see you soon", "love"];

/** More of them would be taken for each other. */
const NAMES = ["nora", "elias", "anna", "emma", "laura", "lisa", "paul", "peter", "thomas"];

/** Without short words that others are taken for: "oh" for "soap" or "oil", "oat" for "butter". */
const THINGS =
  "bananas apples oranges lemons grapes tomatoes potatoes onions carrots garlic milk bread cheese yogurt cream eggs rice pasta flour sugar salt pepper chocolate cookies honey jam coffee water juice paper toothpaste".split(
    " ",
  );
const KINDS =
  "oat soy almond whole white dark green red black brown fresh olive orange apple strawberry toilet sparkling".split(
    " ",
  );

/** What takes back the thing before it. */
const CORRECTIONS = ["actually", "oh actually", "no", "oh no", "sorry", "i mean", "no wait"];

/** A message with a shopping list in it, as people say one. */
export const SHOPPING_LIST_GRAMMAR: Grammar = {
  greeting: GREETINGS,
  closing: CLOSINGS,
  name: NAMES,
  opening: ["here's my shopping list", "here's the shopping list", "here is my shopping list"],
  correction: CORRECTIONS,
  thing: THINGS,
  kind: KINDS,
  entry: ["[ <kind> ] <thing>"],
  all: [
    "[ <greeting> <name> ] <opening> <entry> ( <entry> | <correction> <entry> ) * [ and <entry> ] [ <closing> [ <name> ] ]",
  ],
};

const oneOf = (words: string[]) => `(?:${words.join("|")})`;
const MESSAGE = new RegExp(
  `^(?:(${oneOf(GREETINGS)}) (${oneOf(NAMES)}) )?here(?:'s| is) (my|the) shopping list (.+?)(?: (${oneOf(CLOSINGS)})(?: (${oneOf(NAMES)}))?)?$`,
);
const ENTRY = new RegExp(
  `(${oneOf(CORRECTIONS)} )?((?:${oneOf(KINDS)} )?${oneOf(THINGS)})(?= |$)`,
  "g",
);

/** Greeting and closing on lines of their own, the entries numbered; null when it is none. */
export function writeShoppingList(words: string): string | null {
  const [, greeting, to, whose, said, closing, from] = MESSAGE.exec(words) ?? [];
  if (!whose || !said) return null;
  const entries: string[] = [];
  for (const [, correction, entry] of said.matchAll(ENTRY)) {
    if (correction) entries.pop();
    entries.push(capitalised(entry ?? ""));
  }
  const list = entries.map((entry, index) => `${index + 1}. ${entry}`).join("\n");
  return [
    greeting && `${capitalised(greeting)} ${capitalised(to ?? "")},`,
    `Here's ${whose} shopping list:\n${list}`,
    closing &&
      (from ? `${capitalised(closing)},\n${capitalised(from)}` : `${capitalised(closing)}.`),
  ]
    .filter(Boolean)
    .join("\n\n");
}
