import { promiseDelay } from "../../../foundation/tasks/promiseDelay";
import { FALLBACK_KEYBOARD_ENTRY } from "../../../input-methods/settings/keyboardEntries";
import { inputMethodEngineService } from "../../../keyboard-engine/composition/inputMethodEngineService";
import { useInputMethodEngineState } from "../../../keyboard-engine/composition/inputMethodEngineState";
import { keyboardInputService } from "../../../keyboard-engine/host/keyboardInputService";

const WORDS = "you good thing world middle country person public will can".split(" ");
const ROUNDS = 1000;
const KEY_INTERVAL = 5;

const type = (effect: () => Promise<void>) => keyboardInputService.edit("typing", effect);

/** Composes a thousand words as fast as no finger can. */
export async function stressEngine(): Promise<void> {
  // The voice page has no engine of its own.
  await inputMethodEngineService.initialize(FALLBACK_KEYBOARD_ENTRY);
  for (let round = 0; round < ROUNDS; round++) {
    for (const character of WORDS[round % WORDS.length] ?? "") {
      await type(() => inputMethodEngineService.processChar(character));
      await promiseDelay(KEY_INTERVAL);
    }
    const [first] = useInputMethodEngineState.getState().candidates;
    await type(() =>
      first
        ? inputMethodEngineService.selectCandidate(first)
        : inputMethodEngineService.processEscape(),
    );
  }
  await inputMethodEngineService.leave();
  await keyboardInputService.getInputContext();
}
