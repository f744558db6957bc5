import type { InputMethodComposition } from "./inputMethodEngineState";

export interface PendingContext {
  /** The text that the engine has already converted. */
  confirmedPrefix: string;
  /** The end of the typed input, which the engine hasn't converted yet. */
  pendingRawInput: string;
}

const removeWhitespace = (text: string) => text.replace(/\s/g, "");

/** Returns the end of the input for `count` unconverted characters of the preedit: one for each. */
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
  // Without a marked range, the Latin letters at the end are the unconverted part.
  const visibleText = removeWhitespace(preedit);
  const pendingLetters = /[A-Za-z]*$/.exec(visibleText)?.[0] ?? "";
  return {
    confirmedPrefix: visibleText.slice(0, visibleText.length - pendingLetters.length),
    pendingRawInput: takeLast(input, pendingLetters.length),
  };
}
