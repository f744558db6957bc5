import type { InputMethodComposition } from "./inputMethodEngineState";

export interface PendingContext {
  /** The text that the engine has already converted, such as "你" in the preedit "你hao". */
  confirmedPrefix: string;
  /** The input that the engine still has to convert, such as "hao" in "nihao". */
  pendingRawInput: string;
}

const removeWhitespace = (text: string) => text.replace(/\s/g, "");

/** Returns the last `count` letters of the input. */
const getLastLetters = (input: string, count: number) => (count === 0 ? "" : input.slice(-count));

export function resolvePendingContext(
  { preedit, selectionStart, selectionEnd }: InputMethodComposition,
  input: string,
): PendingContext {
  if (preedit === "") return { confirmedPrefix: "", pendingRawInput: input };
  if (selectionStart !== -1 && selectionEnd !== -1) {
    const pendingText = removeWhitespace(preedit.slice(selectionStart, selectionEnd));
    return {
      confirmedPrefix: removeWhitespace(preedit.slice(0, selectionStart)),
      pendingRawInput: getLastLetters(input, pendingText.length),
    };
  }
  // If the engine doesn't mark the unconverted part, it consists of the Latin letters at the end of
  // the preedit.
  const visibleText = removeWhitespace(preedit);
  const pendingLetters = /[A-Za-z]*$/.exec(visibleText)?.[0] ?? "";
  return {
    confirmedPrefix: visibleText.slice(0, visibleText.length - pendingLetters.length),
    pendingRawInput: getLastLetters(input, pendingLetters.length),
  };
}
