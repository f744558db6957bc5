// @vitest-environment jsdom
import { createElement } from "react";
import { expect, it, vi } from "vitest";
import { createKeyboardSettings } from "../../../../phone/process/createKeyboardSettings";
import { renderHook } from "../../../../phone/testing/renderHook";
import { TestPhone } from "../../../../phone/testing/TestPhone";
import { VoiceRecorderStatusEnum } from "../../../foundation/native/stored/voiceEnums";

const loadKeyboard = async () => {
  const app = {
    ...(await import("./AppInit")),
    ...(await import("./firstRender")),
    ...(await import("./startRuntime")),
    ...(await import("../shell/notices/useShouldShowGuide")),
    ...(await import("../../../foundation/state/appOnboardingState")),
    ...(await import("../../../foundation/state/appDebugSettings")),
    ...(await import("../../../foundation/state/sharedLocalSettings")),
    ...(await import("../../../foundation/storage/sharedStorageService")),
    ...(await import("../../../i18n/i18n")),
    ...(await import("../../../i18n/initI18n")),
    ...(await import("../../../input-methods/settings/keyboardSettingsState")),
    ...(await import("../../../keyboard-engine/host/contextSnapshot")),
    ...(await import("../../../keyboard-engine/host/keyboardContext")),
    ...(await import("../../../keyboard-engine/transcript/trackedTranscriptActions")),
    ...(await import("../../../keyboard-engine/transcript/trackedTranscriptState")),
    ...(await import("../../../locales/keyboard/localeFilesMap")),
    ...(await import("../../../services/account/userInfoState")),
    ...(await import("../../../services/api/securityService")),
    ...(await import("../../../services/audio/microphoneRecorderStore")),
    ...(await import("../../../services/voice/importantNotificationStore")),
    ...(await import("../../../services/voice/dictation")),
  };
  await app.initI18n(app.KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  return app;
};

const { IDLE, RECORDING } = VoiceRecorderStatusEnum;
const RECORDER_STATE_KEY = "voiceRecorderState";

async function openKeyboard() {
  const phone = new TestPhone();
  const app = await phone.loadInApp("keyboard", loadKeyboard);
  phone.focusTextField();
  return {
    ...app,
    phone,
    showKeyboard: () =>
      renderHook(
        () => {},
        () => createElement(app.AppInit),
      ),
    /**
     * Waits until the keyboard has started. At the end of its start-up, it publishes an idle
     * recorder state.
     */
    waitForStartup: () =>
      vi.waitFor(async () => {
        const state = await app.sharedStorageService.getItem(RECORDER_STATE_KEY);
        expect(state).toMatchObject({ status: IDLE, timestamp: expect.any(Number) });
        expect(Date.now() - (state?.timestamp ?? 0)).toBeLessThan(5000);
      }),
  };
}

it.each([
  ["com.example.mail", 0],
  ["com.example.notes", 1],
  ["", 1],
])(
  "after dictating in the app %j and restarting the keyboard, %i dictation(s) can be undone in com.example.notes",
  async (lastHostAppId, undoableCount) => {
    const app = await openKeyboard();
    const { sharedStorageService, trackedTranscriptActions, useTrackedTranscriptState } = app;
    await sharedStorageService.setItem("keyboardInputContext", { hostAppBundleId: lastHostAppId });
    await sharedStorageService.setItem(RECORDER_STATE_KEY, { timestamp: 1, status: RECORDING });
    const snapshot = app.getContextSnapshot({ hostAppBundleId: lastHostAppId });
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
    app.showKeyboard();
    await app.waitForStartup();
    expect(useTrackedTranscriptState.getState().contextStack).toHaveLength(undoableCount);
  },
);

it("keyboard startup doesn't interrupt a dictation that has already begun", async () => {
  const app = await openKeyboard();
  await app.sharedStorageService.setItem(RECORDER_STATE_KEY, { timestamp: 1, status: IDLE });
  app.showKeyboard();
  app.useDictation.setState({ status: RECORDING, audioId: "a1" });
  // Give the keyboard some time in which it could wrongly reset the dictation.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(app.useDictation.getState()).toMatchObject({ status: RECORDING, audioId: "a1" });
});

it("when the keyboard opens, it loads the settings, language and notification that the main app saved", async () => {
  const { sharedStorageService: storage, ...app } = await openKeyboard();
  const keyboardSettings = createKeyboardSettings(["de-DE:qwertz"]);
  const message = { type: "info" };
  await storage.setItem("clientSettings.keyboard_settings", keyboardSettings);
  await storage.setItem("importantNotification", message);
  await storage.setItem("interfaceLanguageTags", ["de"]);
  await storage.setItem("sharedLocalSettings", { enableInputMethodHaptics: true });
  app.showKeyboard();
  await vi.waitFor(() => {
    expect(app.useKeyboardSettingsState.getState().entries).toEqual(
      keyboardSettings.enabled_keyboards,
    );
    expect(app.useImportantNotificationState.getState()).toEqual(message);
    expect(app.i18n.language).toBe("de");
    expect(app.useSharedLocalSettingsState.getState().enableInputMethodHaptics).toBe(true);
  });
});

it("opening the keyboard runs no count(*) query on the history database", async () => {
  const app = await openKeyboard();
  app.showKeyboard();
  app.securityService.updateServerTime(Date.now());
  const getDatabaseReads = () =>
    app.phone.getLogEntries().filter(({ name }) => name === "DatabaseModule.select");
  await vi.waitFor(() => expect(getDatabaseReads()).not.toEqual([]));
  await app.waitForStartup();
  expect(JSON.stringify(getDatabaseReads())).not.toContain("count(*)");
});

it("preloads the user's keyboard pages before the keyboard is first shown", async () => {
  const { startRuntime, sharedStorageService, useKeyboardSettingsState } = await openKeyboard();
  const settings = createKeyboardSettings(["de-DE:qwertz"]);
  await sharedStorageService.setItem("clientSettings.keyboard_settings", settings);
  startRuntime();
  await vi.waitFor(() =>
    expect(useKeyboardSettingsState.getState().entries).toEqual(settings.enabled_keyboards),
  );
});

it("deletes the stored text of the host app when the keyboard restarts after being killed", async () => {
  const { startRuntime, sharedStorageService } = await openKeyboard();
  const hostAppBundleId = "com.example.notes";
  const staleContext = { hostAppBundleId, textBeforeCursor: "Dear Nora" };
  await sharedStorageService.setItem("keyboardInputContext", staleContext);
  startRuntime();
  await vi.waitFor(async () => {
    const stored = await sharedStorageService.getItem("keyboardInputContext");
    expect(stored).toEqual({ hostAppBundleId });
  });
});

it.each([
  ["fails", () => Promise.reject(new Error("The disk cannot be read."))],
  ["never completes", () => new Promise<never>(() => {})],
])(
  "renders the keyboard without the new user guide if reading the storage %s",
  async (_, readStorage) => {
    const app = await openKeyboard();
    vi.spyOn(app.sharedStorageService, "get").mockImplementation(readStorage);
    app.startRuntime();
    expect(app.useIsReadyToRender.getState()).toBe(false);
    await vi.waitFor(() => expect(app.useIsReadyToRender.getState()).toBe(true), 5000);
    const keyboardContext = {
      isReady: true,
      isSelfApp: false,
      keyboardId: "",
      hostAppBundleId: "notes",
    };
    const isNewToGuide = renderHook(
      () => app.useShouldShowGuide("hasFinishKeyboardSwipeGuide"),
      (children) => createElement(app.KeyboardContext, { value: keyboardContext }, children),
    );
    expect(isNewToGuide.current).toBe(false);
  },
);
