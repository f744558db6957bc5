import type { KeyboardInputContext } from "../../foundation/native/stored/KeyboardInputContext";
import { keyboardInputService } from "./keyboardInputService";

/** The host's field at one moment. A value: nobody changes it. */
export interface ContextSnapshot {
  readonly hostAppBundleId: string;
  readonly keyboardType: number;
  readonly returnType: number;
  readonly textBeforeCursor: string;
  readonly selectedText: string;
  readonly textAfterCursor: string;
  /** The three texts above. Like them only a window of what the field holds. */
  readonly fullText: string;
  readonly timestamp: number;
}

/** A host without a name may be any. */
export const isDifferentApp = (a: KeyboardInputContext, b: KeyboardInputContext): boolean =>
  Boolean(a.hostAppBundleId && b.hostAppBundleId) && a.hostAppBundleId !== b.hostAppBundleId;

/** A host that is too busy tells of a change without the text: that does not mean an empty field. */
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

/** The field as the host shows it now. */
export const readSnapshot = async (): Promise<ContextSnapshot> =>
  getContextSnapshot(await keyboardInputService.getInputContext());

/** An edit divides no character: the host makes it behind one in which the caret stands. */
export function withCaretOutsideSurrogatePair(snapshot: ContextSnapshot): ContextSnapshot {
  const { textBeforeCursor, selectedText, textAfterCursor } = snapshot;
  if (selectedText || !/^[\udc00-\udfff]/.test(textAfterCursor)) return snapshot;
  return {
    ...snapshot,
    textBeforeCursor: textBeforeCursor + textAfterCursor.slice(0, 1),
    textAfterCursor: textAfterCursor.slice(1),
  };
}
