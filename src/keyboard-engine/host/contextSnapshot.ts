import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { keyboardInputService } from "./keyboardInputService";

/** Immutable snapshot of the host app's text field. */
export interface ContextSnapshot {
  readonly hostAppBundleId: string;
  readonly keyboardType: number;
  readonly returnType: number;
  readonly textBeforeCursor: string;
  readonly selectedText: string;
  readonly textAfterCursor: string;
  /**
   * `textBeforeCursor`, `selectedText` and `textAfterCursor`, joined. Host apps may report only the
   * text near the caret, so this isn't always the field's whole text.
   */
  readonly fullText: string;
  readonly timestamp: number;
}

/**
 * Returns whether the contexts certainly belong to different apps. False if an app ID is unknown.
 */
export const isDifferentApp = (a: KeyboardInputContext, b: KeyboardInputContext): boolean =>
  Boolean(a.hostAppBundleId && b.hostAppBundleId) && a.hostAppBundleId !== b.hostAppBundleId;

/**
 * Returns whether a report includes the field's text. A busy host app may omit the text even if the
 * field isn't empty.
 */
export const includesFieldText = ({ textBeforeCursor }: KeyboardInputContext): boolean =>
  typeof textBeforeCursor === "string";

export function getContextFullText(context: KeyboardInputContext): string {
  const { textBeforeCursor = "", selectedText = "", textAfterCursor = "" } = context;
  return textBeforeCursor + selectedText + textAfterCursor;
}

export function getContextSnapshot(context: KeyboardInputContext): ContextSnapshot {
  return {
    hostAppBundleId: context.hostAppBundleId ?? "",
    keyboardType: context.keyboardType ?? 0,
    returnType: context.returnType ?? 0,
    textBeforeCursor: context.textBeforeCursor ?? "",
    selectedText: context.selectedText ?? "",
    textAfterCursor: context.textAfterCursor ?? "",
    fullText: getContextFullText(context),
    timestamp: Date.now(),
  };
}

/** Reads the current state of the host app's text field. */
export const readContextSnapshot = async (): Promise<ContextSnapshot> =>
  getContextSnapshot(await keyboardInputService.getInputContext());

/**
 * Returns the snapshot with the caret moved out of a surrogate pair. Host apps don't split a
 * character: if the caret is inside a pair, they apply an edit after the pair.
 */
export function withCaretOutsideSurrogatePair(snapshot: ContextSnapshot): ContextSnapshot {
  const { textBeforeCursor, selectedText, textAfterCursor } = snapshot;
  if (selectedText || !/^[\udc00-\udfff]/.test(textAfterCursor)) return snapshot;
  return {
    ...snapshot,
    textBeforeCursor: textBeforeCursor + textAfterCursor.slice(0, 1),
    textAfterCursor: textAfterCursor.slice(1),
  };
}
