// @vitest-environment jsdom
import { createElement } from "react";
import { expect, it, vi } from "vitest";
import { mountHook } from "../../../../phone/testing/mountHook";
import { TestPhone } from "../../../../phone/testing/phone";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";

/** Notes when something starts, and lets it start. */
const { calls, call, effect } = vi.hoisted(() => {
  type Module = Record<string, unknown>;
  type Run = (...args: unknown[]) => unknown;
  const calls: string[] = [];
  const call = (module: object, name: string): Module => {
    const run = (module as Module)[name] as Run;
    const noted: Run = (...args) => {
      calls.push(name);
      return run(...args);
    };
    return { ...module, [name]: noted };
  };
  const effect = async (module: object, hook: string, name = hook): Promise<Module> => {
    const { useEffect } = await import("react");
    const useHook = (module as Module)[hook] as Run;
    // biome-ignore lint/correctness/noComponentHookFactories: made once for each module
    const useNoted = () => {
      useEffect(() => void calls.push(name), []);
      return useHook();
    };
    return { ...module, [hook]: useNoted };
  };
  return { calls, call, effect };
});

vi.mock("../../../services/audio/useInitMicrophoneRecorder", async (real) =>
  effect(await real(), "useInitMicrophoneRecorder"),
);
vi.mock("../../../services/voice/useInitVoiceRecorder", async (real) =>
  effect(await real(), "useInitVoiceRecorder"),
);
vi.mock("../../../services/history/voiceHistoryState", async (real) =>
  effect(await real(), "useInitVoiceHistory"),
);
vi.mock("../../../keyboard-engine/recording/keyboardRecorderHooks", async (real) =>
  effect(await real(), "useInitVoiceRecorder", "useInitVoiceRecorder of the voice controls"),
);
vi.mock("../useInitEventBus", async (real) => effect(await real(), "useInitEventBus"));
vi.mock("../../../keyboard-engine/transcript/useInitTrackedTranscript", async (real) =>
  effect(await real(), "useInitTrackedTranscript"),
);
vi.mock("../../../keyboard-engine/tips/useInitVoiceTooltip", async (real) =>
  effect(await real(), "useInitVoiceTooltip"),
);
vi.mock("../../../keyboard-engine/recording/errorInfoState", async (real) =>
  effect(await real(), "useInitErrorInfo"),
);
vi.mock("../shell/pages/keyboardSettingsGuide", async (real) =>
  effect(await real(), "useInitKeyboardSettingsGuide"),
);
vi.mock("../../../keyboard-engine/composition/useInitInputMethodEngine", async (real) =>
  effect(await real(), "useInitInputMethodEngine"),
);
vi.mock("../../../input-methods/keyboardSettingsState", async (real) =>
  call(await real(), "syncKeyboardSettings"),
);
vi.mock("../../../foundation/state/sharedLocalSettings", async (real) =>
  call(await real(), "syncSharedLocalSettings"),
);
vi.mock("../../../i18n/interfaceLanguageChoice", async (real) =>
  call(await real(), "syncInterfaceLanguageTag"),
);

const load = async () => {
  const app = {
    ...(await import("./AppInit")),
    ...(await import("../../../foundation/state/appOnboardingState")),
    ...(await import("../../../foundation/state/appDebugSettings")),
    ...(await import("../../../foundation/storage/sharedStorageService")),
    ...(await import("../../../i18n/initI18n")),
    ...(await import("../../../keyboard-engine/host/contextSnapshot")),
    ...(await import("../../../keyboard-engine/transcript/trackedTranscriptState")),
    ...(await import("../../../locales/keyboard/localeFilesMap")),
    ...(await import("../../../services/account/userInfoState")),
    ...(await import("../../../services/audio/microphoneRecorderStore")),
    ...(await import("../../../services/voice/importantNotificationStore")),
    ...(await import("../../../services/voice/voiceRecorderStore")),
  };
  await app.initI18n(app.KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  return app;
};

const { IDLE, RECORDING } = VoiceRecorderStatusEnum;
const KEY = "voiceRecorderState";

async function openKeyboard() {
  const phone = new TestPhone();
  const app = await phone.run("keyboard", load);
  phone.focusText();
  return {
    ...app,
    show: () =>
      mountHook(
        () => {},
        () => createElement(app.AppInit),
      ),
    /** The last thing that a showing does. */
    settled: () =>
      vi.waitFor(async () => {
        const state = await app.sharedStorageService.getItem(KEY);
        expect(state).toMatchObject({ status: IDLE, timestamp: expect.any(Number) });
        expect(Date.now() - (state?.timestamp ?? 0)).toBeLessThan(5000);
      }),
  };
}

it("starts the voice services, then the records, then what follows them", async () => {
  const app = await openKeyboard();
  for (const [actions, name] of [
    [app.voiceRecorderStateActions, "syncVoiceRecorderState"],
    [app.appOnboardingStateActions, "syncAppOnboardingState"],
    [app.importantNotificationActions, "syncImportantNotification"],
    [app.userInfoActions, "getUserInfo"],
    [app.appDebugSettingsActions, "syncAppDebugSettings"],
  ] as const) {
    Object.assign(actions, call(actions, name));
  }
  calls.length = 0;
  app.show();
  expect(calls).toEqual([
    "useInitMicrophoneRecorder",
    "useInitVoiceRecorder",
    "useInitVoiceHistory",
    "syncVoiceRecorderState",
    "syncSharedLocalSettings",
    "syncInterfaceLanguageTag",
    "syncAppOnboardingState",
    "syncImportantNotification",
    "getUserInfo",
    // Left out in a release.
    "syncAppDebugSettings",
    "syncKeyboardSettings",
    "useInitVoiceRecorder of the voice controls",
    "useInitEventBus",
    "useInitTrackedTranscript",
    "useInitVoiceTooltip",
    "useInitErrorInfo",
    "useInitInputMethodEngine",
    "useInitKeyboardSettingsGuide",
  ]);
  await app.settled();
});

it.each([
  ["com.example.mail", 0],
  ["com.example.notes", 1],
  ["", 1],
])("after writing in %j, %i texts can be taken back in the notes", async (lastHost, count) => {
  const app = await openKeyboard();
  const { sharedStorageService, trackedTranscriptActions, useTrackedTranscriptState } = app;
  await sharedStorageService.setItem("keyboardInputContext", { hostAppBundleId: lastHost });
  await sharedStorageService.setItem(KEY, { timestamp: 1, status: RECORDING });
  const snapshot = app.getContextSnapshot({ hostAppBundleId: lastHost });
  trackedTranscriptActions.updateTrackedTranscript({
    contextStack: [
      {
        type: "insert",
        insertedText: "Hello",
        beforeSnapshot: snapshot,
        afterSnapshot: snapshot,
        timestamp: 1,
      },
    ],
    currentIndex: 0,
  });
  app.show();
  await app.settled();
  expect(useTrackedTranscriptState.getState().contextStack).toHaveLength(count);
});

it("lets a dictation go on that began while the keyboard was still starting", async () => {
  const app = await openKeyboard();
  await app.sharedStorageService.setItem(KEY, { timestamp: 1, status: IDLE });
  app.show();
  app.useVoiceRecorderState.setState({ timestamp: Date.now(), status: RECORDING, audioId: "a1" });
  // Nothing tells that the keyboard has left it alone.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(app.useVoiceRecorderState.getState()).toMatchObject({ status: RECORDING, audioId: "a1" });
});
