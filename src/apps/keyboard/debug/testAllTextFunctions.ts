import { keyboardInputService as inputService } from "../../../keyboard-engine/host/keyboardInputService";

/**
 * Calls each text function on the host app's field, logs whether the text is as expected, and
 * finally deletes the test text.
 */
export async function testAllTextFunctions(): Promise<void> {
  const { textBeforeCursor: initialText = "" } = await inputService.getInputContext();
  const steps: [name: string, step: () => Promise<void>, textBefore: string][] = [
    ["insertText", () => inputService.insertText("one two"), "one two"],
    ["adjustTextPosition", () => inputService.adjustTextPosition(-4), "one"],
    ["deleteBackward", () => inputService.deleteBackward(3), ""],
    ["adjustTextPosition", () => inputService.adjustTextPosition(4), " two"],
    ["setMarkedText", () => inputService.setMarkedText("pin", 3, 0), " twopin"],
    ["unmarkText", () => inputService.unmarkText(), " twopin"],
    ["deleteBackward", () => inputService.deleteBackward(7), ""],
  ];
  for (const [name, step, expectedTextBefore] of steps) {
    await step();
    await inputService.waitForHost();
    const textBefore = await inputService.getTextBeforeCursor();
    const isCorrect =
      textBefore.endsWith(expectedTextBefore) &&
      (expectedTextBefore !== "" || textBefore === initialText);
    console.log(`[testAllTextFunctions] ${name}: ${isCorrect ? "as expected" : "WRONG"}`);
  }
}
