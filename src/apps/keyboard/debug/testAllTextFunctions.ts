import { keyboardInputService as field } from "../../../keyboard-engine/host/keyboardInputService";

/** Writes into the field, compares what the host makes of it, and takes it away again. */
export async function testAllTextFunctions(): Promise<void> {
  const { textBeforeCursor: start = "" } = await field.getInputContext();
  const steps: [name: string, step: () => Promise<void>, textBefore: string][] = [
    ["insertText", () => field.insertText("one two"), "one two"],
    ["adjustTextPosition", () => field.adjustTextPosition(-4), "one"],
    ["deleteBackward", () => field.deleteBackward(3), ""],
    ["adjustTextPosition", () => field.adjustTextPosition(4), " two"],
    ["setMarkedText", () => field.setMarkedText("pin", 3, 0), " twopin"],
    ["unmarkText", () => field.unmarkText(), " twopin"],
    ["deleteBackward", () => field.deleteBackward(7), ""],
  ];
  for (const [name, step, expected] of steps) {
    await step();
    await field.waitForHost();
    const text = await field.getTextBeforeCursor();
    const isRight = text.endsWith(expected) && (expected !== "" || text === start);
    console.log(`[testAllTextFunctions] ${name}: ${isRight ? "as expected" : "WRONG"}`);
  }
}
