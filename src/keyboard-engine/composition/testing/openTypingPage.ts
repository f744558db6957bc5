import { vi } from "vitest";
import { createKeyboardEntry } from "../../../../phone/process/createKeyboardSettings";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { TestPhone } from "../../../../phone/testing/TestPhone";

const loadModules = async () => ({
  ...(await import("../inputMethodEngineService")),
  ...(await import("../inputMethodEngineState")),
  ...(await import("../../host/keyboardInputService")),
  ...(await import("../../transcript/transcriptTrackerService")),
});

/**
 * Opens a typing page of the keyboard, such as "zh-CN:pinyin_full", and focuses a text field. If a
 * keyboard is already running on the phone, restarts it.
 */
export async function openTypingPage(
  pageId: string,
  phone = new TestPhone(),
  existingField?: FakeTextField,
) {
  const app = await phone.loadInApp("keyboard", loadModules);
  const { inputMethodEngineService: engine, keyboardInputService, useInputMethodEngineState } = app;
  const field = existingField ?? phone.focusTextField();
  engine.subscribeToHostEvents();
  const switchPage = (nextPageId: string): Promise<boolean> =>
    engine.initialize(createKeyboardEntry(nextPageId));
  await switchPage(pageId);
  const getCandidateTexts = () =>
    useInputMethodEngineState.getState().candidates.map(({ text }) => text);
  const pressKey = (key: string): Promise<unknown> => {
    if (key === "␣") return engine.processSpace();
    if (key === "⏎") return engine.processReturn();
    if (key === "⌫") return engine.processBackspace();
    if (key === "小") return engine.processKeyCode(0xffd5);
    const chosenText = /^\[(.+)\]$/.exec(key)?.[1];
    if (!chosenText) return engine.processChar(key);
    const candidate = useInputMethodEngineState
      .getState()
      .candidates.find(({ text }) => text === chosenText);
    if (candidate) return engine.selectCandidate(candidate);
    return engine.confirmT9Syllable(chosenText);
  };
  return {
    phone,
    engine,
    field,
    /** Switches to another typing page. Resolves when that page is ready. */
    switchPage,
    /** Simulates a tap on another text field of the same app. */
    async focusNewField(keyboardType = 0): Promise<FakeTextField> {
      const nextField = new FakeTextField(field.appId, keyboardType);
      phone.focusField(nextField);
      // Let the focus event reach the keyboard first. On a real device, it arrives before the next
      // touch.
      await new Promise((resolve) => setImmediate(resolve));
      return nextField;
    },
    dictate: (text: string) => app.transcriptTrackerService.insertText(text),
    getCandidateTexts,
    /**
     * Taps a syllable (a string) or a candidate. `inputAtTap` is the input that the candidate was
     * displayed for.
     */
    tapItem: (...[item, inputAtTap]: Parameters<typeof engine.selectCandidate> | [string]) =>
      keyboardInputService.typeInFocusedField(() =>
        typeof item === "string"
          ? engine.confirmT9Syllable(item)
          : engine.selectCandidate(item, inputAtTap),
      ),
    getState: useInputMethodEngineState.getState,
    subscribe: useInputMethodEngineState.subscribe,
    /**
     * Presses the keys one after another, without waiting until they are processed. "[word]"
     * selects the candidate "word".
     */
    async typeKeys(keys: string) {
      const keyPresses = keys.match(/\[.+?\]|./gu) ?? [];
      await Promise.all(
        keyPresses.map((key) => keyboardInputService.typeInFocusedField(() => pressKey(key))),
      );
    },
  };
}

/** Advances the fake clock and runs all tasks that are due. Needs `vi.useFakeTimers()`. */
export async function advanceTime(durationMs: number): Promise<void> {
  vi.advanceTimersByTime(durationMs);
  for (let round = 0; round < 10; round++) await new Promise((resolve) => setImmediate(resolve));
}
