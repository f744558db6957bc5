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
 * A typing page of the keyboard and a text field, such as "zh-CN:pinyin_full". On a phone
 * that has one already, the keyboard's process begins anew.
 */
export async function openTypingPage(
  pageId: string,
  phone = new TestPhone(),
  existingField?: FakeTextField,
) {
  const app = await phone.loadInApp("keyboard", loadModules);
  const { inputMethodEngineService: engine, keyboardInputService, useInputMethodEngineState } = app;
  const field = existingField ?? phone.focusTextField();
  engine.subscribeToHost();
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
    /** Another page; answers when it is ready. */
    switchPage,
    /** A person taps another field of the same app. */
    async focusNewField(keyboardType = 0): Promise<FakeTextField> {
      const nextField = new FakeTextField(field.appId, keyboardType);
      phone.focusField(nextField);
      // The keyboard hears of it in a later task, and before the next touch.
      await new Promise((resolve) => setImmediate(resolve));
      return nextField;
    },
    dictate: (text: string) => app.transcriptTrackerService.insertText(text),
    getCandidateTexts,
    /** What somebody has tapped; a word as it was shown for these letters. */
    tapItem: (...[item, inputAtTap]: Parameters<typeof engine.selectCandidate> | [string]) =>
      keyboardInputService.typeInFocusedField(() =>
        typeof item === "string"
          ? engine.confirmT9Syllable(item)
          : engine.selectCandidate(item, inputAtTap),
      ),
    getState: useInputMethodEngineState.getState,
    subscribe: useInputMethodEngineState.subscribe,
    /** One after the other, as fast as they can; a word in brackets is chosen. */
    async typeKeys(keys: string) {
      const keyPresses = keys.match(/\[.+?\]|./gu) ?? [];
      await Promise.all(
        keyPresses.map((key) => keyboardInputService.typeInFocusedField(() => pressKey(key))),
      );
    },
  };
}

/** Lets so much time pass, in which whatever needs no time is done. Needs `vi.useFakeTimers()`. */
export async function advanceTime(durationMs: number): Promise<void> {
  vi.advanceTimersByTime(durationMs);
  for (let round = 0; round < 10; round++) await new Promise((resolve) => setImmediate(resolve));
}
