import { TALVORAN_WWW_HOST } from "../../../foundation/configConstants";
import { promiseDelay } from "../../../foundation/tasks/promiseDelay";
import { getContextSnapshot } from "../../../keyboard-engine/host/contextSnapshot";
import { documentContextService } from "../../../keyboard-engine/host/documentContextService";
import { keyboardInputService as inputService } from "../../../keyboard-engine/host/keyboardInputService";
import { testAllTextFunctions } from "./testAllTextFunctions";

const SAMPLE_TEXT = "My shopping list:\n1. Bananas\n2. Oat milk\n3. Dark chocolate";
const COMPOSITION_STEP_DELAY_MS = 1000;

const readContext = () => inputService.getInputContext();

/** Waits until the host app has reported all pending changes, then reads the field. */
async function readUpdatedContext() {
  await inputService.waitForHostReports();
  return readContext();
}

/**
 * Moves the caret to the start or end of the text. This can take several moves, because the host
 * app may report only the text near the caret.
 */
async function moveCaretToEdge(side: "textBeforeCursor" | "textAfterCursor"): Promise<void> {
  for (;;) {
    const { length } = (await readUpdatedContext())[side] ?? "";
    if (length === 0) return;
    await inputService.adjustTextPosition(side === "textBeforeCursor" ? -length : length);
  }
}

async function moveCaretAfterSample(): Promise<void> {
  const { textBeforeCursor = "", selectedText = "", textAfterCursor = "" } = await readContext();
  const sampleOffset = (textBeforeCursor + selectedText + textAfterCursor).indexOf(SAMPLE_TEXT);
  if (sampleOffset === -1) return;
  const caretOffset = textBeforeCursor.length + selectedText.length;
  await inputService.adjustTextPosition(sampleOffset + SAMPLE_TEXT.length - caretOffset);
}

async function composeSampleWord(): Promise<void> {
  await inputService.insertText("");
  for (const text of ["p", "pi", "pin"]) {
    await inputService.setMarkedText(text, text.length, 0);
    await promiseDelay(COMPOSITION_STEP_DELAY_MS);
  }
  await inputService.insertText("拼");
  await promiseDelay(COMPOSITION_STEP_DELAY_MS);
}

/** Actions of the debug panel, keyed by button label. Each action runs as a single edit. */
export const FIELD_ACTIONS: Record<string, () => Promise<unknown>> = {
  "Jump to appstore": () => inputService.openURL(`${TALVORAN_WWW_HOST}/download`),
  "Get input context": readContext,
  "Capture selected text": async () =>
    documentContextService.captureSnapshotSelectedText(getContextSnapshot(await readContext())),
  "Move cursor to before text": async () => {
    const { textBeforeCursor = "" } = await readContext();
    await inputService.adjustTextPosition(-Math.max(1, textBeforeCursor.length));
    await readUpdatedContext();
  },
  "Move cursor to after text": async () => {
    const { textAfterCursor = "" } = await readContext();
    await inputService.adjustTextPosition(Math.max(1, textAfterCursor.length));
    await readUpdatedContext();
  },
  "Move cursor to text end": moveCaretAfterSample,
  "Move cursor to document start": () => moveCaretToEdge("textBeforeCursor"),
  "Move cursor to document end": () => moveCaretToEdge("textAfterCursor"),
  "Replace text": async () => {
    await inputService.deleteBackward(SAMPLE_TEXT.length);
    await inputService.insertText("replace new text");
    await readUpdatedContext();
  },
  "Insert text": async () => {
    await inputService.insertText(SAMPLE_TEXT);
    await readUpdatedContext();
  },
  "Delete text": async () => {
    await inputService.deleteBackward(SAMPLE_TEXT.length);
    await readUpdatedContext();
  },
  "Marked text": composeSampleWord,
  "Test text functions": testAllTextFunctions,
};
