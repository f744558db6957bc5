import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { keyboardInputService } from "./keyboardInputService";

/** The host app's text field at one moment. Immutable. */
export interface ContextSnapshot {
  readonly hostAppBundleId: string;
  readonly keyboardType: number;
  readonly returnType: number;
  readonly textBeforeCursor: string;
  readonly selectedText: string;
  readonly textAfterCursor: string;
  /**
   * The three texts above, joined. A host app may report only the part of the field near the caret.
   */
  readonly fullText: string;
  readonly timestamp: number;
}

/** Returns false if one of the app IDs is unknown, because it may be the same app. */
export const isDifferentApp = (a: KeyboardInputContext, b: KeyboardInputContext): boolean =>
  Boolean(a.hostAppBundleId && b.hostAppBundleId) && a.hostAppBundleId !== b.hostAppBundleId;

/** A busy host app reports a change without the text. That doesn't mean that the field is empty. */
export const includesText = ({ textBeforeCursor }: KeyboardInputContext): boolean =>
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

/** The field as the host app currently reports it. */
export const readSnapshot = async (): Promise<ContextSnapshot> =>
  getContextSnapshot(await keyboardInputService.getInputContext());

/**
 * Host apps don't split a character: if the caret is inside a surrogate pair, they apply an edit
 * after that pair. Returns the snapshot with the caret there.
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
