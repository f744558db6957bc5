import { vi } from "vitest";
import { typingPage } from "../../../../phone/process/keyboardsOf";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { TestPhone } from "../../../../phone/testing/phone";

const load = async () => ({
  ...(await import("../inputMethodEngineService")),
  ...(await import("../inputMethodEngineState")),
  ...(await import("../../host/keyboardInputService")),
  ...(await import("../../transcript/transcriptTrackerService")),
});

/**
 * A typing page of the keyboard and a text field, such as "zh-CN:pinyin_full". On a phone
 * that has one already, the keyboard's process begins anew.
 */
export async function openTypingPage(id: string, phone = new TestPhone(), known?: FakeTextField) {
  const app = await phone.run("keyboard", load);
  const { inputMethodEngineService: engine, keyboardInputService, useInputMethodEngineState } = app;
  const field = known ?? phone.focusText();
  engine.followHost();
  const show = (id: string): Promise<boolean> => engine.initialize(typingPage(id));
  await show(id);
  const words = () => useInputMethodEngineState.getState().candidates.map(({ text }) => text);
  const press = (key: string): Promise<unknown> => {
    if (key === "␣") return engine.processSpace();
    if (key === "⏎") return engine.processReturn();
    if (key === "⌫") return engine.processBackspace();
    if (key === "小") return engine.processKeyCode(0xffd5);
    const chosen = /^\[(.+)\]$/.exec(key)?.[1];
    if (!chosen) return engine.processChar(key);
    const candidate = useInputMethodEngineState
      .getState()
      .candidates.find(({ text }) => text === chosen);
    if (candidate) return engine.selectCandidate(candidate);
    return engine.confirmT9Syllable(chosen);
  };
  return {
    phone,
    engine,
    field,
    /** Another page; answers when it is ready. */
    show,
    /** A person taps another field of the same app. */
    async openField(keyboardType = 0): Promise<FakeTextField> {
      const next = new FakeTextField(field.appId, keyboardType);
      phone.focusField(next);
      // The keyboard hears of it in a later task, and before the next touch.
      await new Promise((resolve) => setImmediate(resolve));
      return next;
    },
    dictate: (text: string) => app.transcriptTrackerService.insertText(text),
    words,
    /** What somebody has tapped; a word as it was shown for these letters. */
    choose: (...[shown, letters]: Parameters<typeof engine.selectCandidate> | [string]) =>
      keyboardInputService.type(() =>
        typeof shown === "string"
          ? engine.confirmT9Syllable(shown)
          : engine.selectCandidate(shown, letters),
      ),
    state: useInputMethodEngineState.getState,
    subscribe: useInputMethodEngineState.subscribe,
    /** One after the other, as fast as they can; a word in brackets is chosen. */
    async type(keys: string) {
      const touches = keys.match(/\[.+?\]|./gu) ?? [];
      await Promise.all(touches.map((key) => keyboardInputService.type(() => press(key))));
    },
  };
}

/** Lets so much time pass, in which whatever needs no time is done. Needs `vi.useFakeTimers()`. */
export async function pass(milliseconds: number): Promise<void> {
  vi.advanceTimersByTime(milliseconds);
  for (let turn = 0; turn < 10; turn++) await new Promise((resolve) => setImmediate(resolve));
}
