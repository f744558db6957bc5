import type { InputMethodComposition } from "./inputMethodEngineState";

export interface PendingContext {
  /** What the engine has converted already. */
  confirmedPrefix: string;
  /** The end of the raw input, for which there is no word yet. */
  pendingRawInput: string;
}

const removeWhitespace = (text: string) => text.replace(/\s/g, "");

/** The characters at the end of the raw input stand for as many in the field. */
const takeLast = (input: string, count: number) => (count === 0 ? "" : input.slice(-count));

export function resolvePendingContext(
  { preedit, selectionStart, selectionEnd }: InputMethodComposition,
  input: string,
): PendingContext {
  if (preedit === "") return { confirmedPrefix: "", pendingRawInput: input };
  if (selectionStart !== -1 && selectionEnd !== -1) {
    const pendingText = removeWhitespace(preedit.slice(selectionStart, selectionEnd));
    return {
      confirmedPrefix: removeWhitespace(preedit.slice(0, selectionStart)),
      pendingRawInput: takeLast(input, pendingText.length),
    };
  }
  // Without a mark the letters at the end are what is not converted.
  const visibleText = removeWhitespace(preedit);
  const pendingLetters = /[A-Za-z]*$/.exec(visibleText)?.[0] ?? "";
  return {
    confirmedPrefix: visibleText.slice(0, visibleText.length - pendingLetters.length),
    pendingRawInput: takeLast(input, pendingLetters.length),
  };
}
