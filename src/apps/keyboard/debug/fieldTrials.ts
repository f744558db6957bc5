import { TALVORAN_WWW_HOST } from "../../../foundation/configConstants";
import { promiseDelay } from "../../../foundation/tasks/promiseDelay";
import { getContextSnapshot } from "../../../keyboard-engine/host/contextSnapshot";
import { documentContextService } from "../../../keyboard-engine/host/documentContextService";
import { keyboardInputService as field } from "../../../keyboard-engine/host/keyboardInputService";
import { testAllTextFunctions } from "./testAllTextFunctions";

const SAMPLE = "My shopping list:\n1. Bananas\n2. Oat milk\n3. Dark chocolate";
const SECOND = 1000;

const read = () => field.getInputContext();

/** What the host shows once it has told of every change. */
async function readAnew() {
  await field.waitForHost();
  return read();
}

/** Window after window, until there is nothing more on that side. */
async function moveToEdge(side: "textBeforeCursor" | "textAfterCursor"): Promise<void> {
  for (;;) {
    const { length } = (await readAnew())[side] ?? "";
    if (length === 0) return;
    await field.adjustTextPosition(side === "textBeforeCursor" ? -length : length);
  }
}

async function moveBehindSample(): Promise<void> {
  const { textBeforeCursor = "", selectedText = "", textAfterCursor = "" } = await read();
  const place = (textBeforeCursor + selectedText + textAfterCursor).indexOf(SAMPLE);
  if (place === -1) return;
  const caret = textBeforeCursor.length + selectedText.length;
  await field.adjustTextPosition(place + SAMPLE.length - caret);
}

async function compose(): Promise<void> {
  await field.insertText("");
  for (const text of ["p", "pi", "pin"]) {
    await field.setMarkedText(text, text.length, 0);
    await promiseDelay(SECOND);
  }
  await field.insertText("拼");
  await promiseDelay(SECOND);
}

/** Everything that can be tried on the host's field, each as one edit. */
export const FIELD_TRIALS: Record<string, () => Promise<unknown>> = {
  "Jump to appstore": () => field.openURL(`${TALVORAN_WWW_HOST}/download`),
  "Get input context": read,
  "Capture selected text": async () =>
    documentContextService.captureSnapshotSelectedText(getContextSnapshot(await read())),
  "Move cursor to before text": async () => {
    const { textBeforeCursor = "" } = await read();
    await field.adjustTextPosition(-Math.max(1, textBeforeCursor.length));
    await readAnew();
  },
  "Move cursor to after text": async () => {
    const { textAfterCursor = "" } = await read();
    await field.adjustTextPosition(Math.max(1, textAfterCursor.length));
    await readAnew();
  },
  "Move cursor to text end": moveBehindSample,
  "Move cursor to document start": () => moveToEdge("textBeforeCursor"),
  "Move cursor to document end": () => moveToEdge("textAfterCursor"),
  "Replace text": async () => {
    await field.deleteBackward(SAMPLE.length);
    await field.insertText("replace new text");
    await readAnew();
  },
  "Insert text": async () => {
    await field.insertText(SAMPLE);
    await readAnew();
  },
  "Delete text": async () => {
    await field.deleteBackward(SAMPLE.length);
    await readAnew();
  },
  "Marked text": compose,
  "Test text functions": testAllTextFunctions,
};
