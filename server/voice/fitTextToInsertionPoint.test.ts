import { expect, it } from "vitest";
import { fitTextToInsertionPoint } from "./fitTextToInsertionPoint";
import { formatSentences } from "./formatSentences";

const DICTIONARY = ["iPhone", "Ana"];

/**
 * Dictates words into a text field and returns the field's new text. "|" marks the caret. Two "|"
 * mark the start and the end of the selection.
 */
function insertWords(field: string, words: string, isTalvoranField = false): string {
  const [textBefore = "", ...rest] = field.split("|");
  const textAfter = rest.at(-1) ?? "";
  const recognisedWords = words.split(" ").map((text) => ({ text, pause: 0 }));
  const text = fitTextToInsertionPoint(
    { textBefore, textAfter, isTalvoranField },
    formatSentences(recognisedWords, DICTIONARY),
    DICTIONARY,
  );
  return textBefore + text + textAfter;
}

it.each([
  ["|", "where is it", "Where is it?"],
  ["Before Friday?|", "where is it", "Before Friday? Where is it?"],
  ["I like |very much.", "red apples", "I like red apples very much."],
  ["Call me |today|.", "tomorrow morning", "Call me tomorrow morning."],
  ["When I met |, it rained.", "nora in london", "When I met Nora in London, it rained."],
  ["My name is |", "peter", "My name is Peter."],
  ["Tell |Nora to wait.", "my sister", "Tell my sister Nora to wait."],
  ["I like tea.| Bananas are good.", "i like milk", "I like tea. I like milk. Bananas are good."],
  ["He asked “|” and left.", "where is it", "He asked “Where is it?” and left."],
  ['I read "|" today.', "the little house", 'I read "The little house" today.'],
  ['She said "yes"|', "and left", 'She said "yes" and left.'],
  ["We can meet (|).", "or call", "We can meet (or call)."],
  ["I have an |", "iphone", "I have an iPhone."],
  ["I read the |", "analysis", "I read the analysis."],
  ["1. Milk\n2. |\n3. Eggs", "brown bread", "1. Milk\n2. Brown bread\n3. Eggs"],
  ["- milk\n- |", "eggs", "- milk\n- eggs"],
  ["- Call Nora.\n- |", "buy some eggs", "- Call Nora.\n- Buy some eggs."],
  ["Dear Nora,\n|", "see you tomorrow", "Dear Nora,\nSee you tomorrow."],
  ["谢谢。|", "good morning", "谢谢。Good morning."],
])('with the text %j ("|" marks the cursor), dictating %j results in %j', (field, words, text) => {
  expect(insertWords(field, words)).toBe(text);
});

it("doesn't capitalize or punctuate a single word dictated into Talvoran's own text fields", () => {
  expect(insertWords("|", "coffee", true)).toBe("coffee");
  expect(insertWords("|", "see you tomorrow then", true)).toBe("See you tomorrow then.");
});
