import type { InputMethodComposition } from "./inputMethodEngineState";

export interface PendingContext {
  /** What the engine has converted already. */
  confirmedPrefix: string;
  /** The end of the raw input, for which there is no word yet. */
  pendingRawInput: string;
}

const withoutBlanks = (text: string) => text.replace(/\s/g, "");

/** The characters at the end of the raw input stand for as many in the field. */
const lastOf = (input: string, count: number) => (count === 0 ? "" : input.slice(-count));

export function resolvePendingContext(
  { preedit, selectionStart, selectionEnd }: InputMethodComposition,
  input: string,
): PendingContext {
  if (preedit === "") return { confirmedPrefix: "", pendingRawInput: input };
  if (selectionStart !== -1 && selectionEnd !== -1) {
    const pending = withoutBlanks(preedit.slice(selectionStart, selectionEnd));
    return {
      confirmedPrefix: withoutBlanks(preedit.slice(0, selectionStart)),
      pendingRawInput: lastOf(input, pending.length),
    };
  }
  // Without a mark the letters at the end are what is not converted.
  const shown = withoutBlanks(preedit);
  const letters = /[A-Za-z]*$/.exec(shown)?.[0] ?? "";
  return {
    confirmedPrefix: shown.slice(0, shown.length - letters.length),
    pendingRawInput: lastOf(input, letters.length),
  };
}
