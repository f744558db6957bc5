import { promiseDelay } from "../../../foundation/tasks/promiseDelay";
import { FALLBACK_KEYBOARD_ENTRY } from "../../../input-methods/settings/keyboardEntries";
import { inputMethodEngineService } from "../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../keyboard-engine/composition/inputMethodEngineState";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";

const WORDS = "you good thing world middle country person public will can".split(" ");
const WORD_COUNT = 1000;
const KEY_INTERVAL_MS = 5;

const runTypingEdit = (performEdit: () => Promise<void>) =>
  keyboardInputService.edit("typing", performEdit);

/**
 * Stress test for the composition engine. Types 1,000 words at 5 ms per letter, which is faster
 * than any user.
 */
export async function runEngineStressTest(): Promise<void> {
  // Start the engine first, because it doesn't run on the voice page, where the debug panel is.
  await inputMethodEngineService.initialize(FALLBACK_KEYBOARD_ENTRY);
  for (let wordIndex = 0; wordIndex < WORD_COUNT; wordIndex++) {
    for (const character of WORDS[wordIndex % WORDS.length] ?? "") {
      await runTypingEdit(() => inputMethodEngineService.processChar(character));
      await promiseDelay(KEY_INTERVAL_MS);
    }
    const [firstCandidate] = useInputMethodEngineState.getState().candidates;
    await runTypingEdit(() =>
      firstCandidate
        ? inputMethodEngineService.selectCandidate(firstCandidate)
        : inputMethodEngineService.processEscape(),
    );
  }
  await inputMethodEngineService.deactivate();
  await keyboardInputService.getInputContext();
}
