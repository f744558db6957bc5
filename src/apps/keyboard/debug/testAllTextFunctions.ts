import { keyboardInputService as inputService } from "../../../keyboard-engine/host/keyboardInputService";

/**
 * Tests the functions that edit the host app's field, and logs whether each result is as expected.
 * Deletes the test text at the end.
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
    await inputService.waitForHostReports();
    const textBefore = await inputService.getTextBeforeCursor();
    const isCorrect =
      textBefore.endsWith(expectedTextBefore) &&
      (expectedTextBefore !== "" || textBefore === initialText);
    console.log(`[testAllTextFunctions] ${name}: ${isCorrect ? "as expected" : "WRONG"}`);
  }
}
