import { createElement, useEffect } from "react";
import { onTestFinished, vi } from "vitest";
import { KEYBOARD_ID, type SettingsChange } from "../../../../../phone/contract";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { advanceTime, runTimersUntil } from "../../../../../phone/testing/fakeTime";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { recognizeTones } from "../../../../../phone/testing/toneWords";
import {
  type ServerOptions,
  startTalvoranServer,
  type TalvoranServer,
} from "../../../../../server/startTalvoranServer";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";

const { RECORDING } = VoiceRecorderStatusEnum;
const { TRANSCRIPT } = VoiceSessionModeEnum;

const realSetImmediate = setImmediate;

const loadKeyboardModules = async () => ({
  ...(await import("../../startup/clearUserDataOnAuthChange")),
  ...(await import("../../startup/VoiceInit")),
  ...(await import("../../shell/AppProvider")),
  ...(await import("../../useInitEventBus")),
  ...(await import("../ignoreRepeatedTap")),
  ...(await import("../../../../foundation/storage/sharedStorageService")),
  ...(await import("../../../../i18n/initI18n")),
  ...(await import("../../../../keyboard-engine/composition/inputMethodEngineService")),
  ...(await import("../../../../keyboard-engine/composition/useInitInputMethodEngine")),
  ...(await import("../../../../keyboard-engine/host/keyboardInputService")),
  recorderHooks: await import("../../../../keyboard-engine/recording/keyboardRecorderHooks"),
  ...(await import("../../../../keyboard-engine/recording/voiceControls")),
  ...(await import("../../../../keyboard-engine/transcript/useInitTrackedTranscript")),
  ...(await import("../../../../locales/keyboard/localeFilesMap")),
  ...(await import("../../../../services/account/userInfoState")),
  ...(await import("../../../../services/api/securityService")),
  ...(await import("../../../../services/audio/microphoneRecorderService")),
  ...(await import("../../../../services/history/recoverRecordings")),
  ...(await import("../../../../services/history/voiceHistoryService")),
  ...(await import("../../../../services/history/voiceRetryService")),
  ...(await import("../../../../services/voice/voiceRecorderService")),
  ...(await import("../../../../services/voice/dictation")),
  ...(await import("../../../../services/voice/voiceRecorderStore")),
});

/**
 * Starts a dictation server that recognises tones instead of speech. Each tone represents a word,
 * so a transcript looks like "w3 w4".
 */
export async function startToneServer(options?: ServerOptions): Promise<TalvoranServer> {
  const server = await startTalvoranServer(options);
  onTestFinished(() => server.close());
  const { recogniserPool } = server.dictation;
  vi.spyOn(recogniserPool, "warmUp").mockImplementation(() => {});
  vi.spyOn(recogniserPool, "startUtterance").mockImplementation(() => {
    const receivedSamples: number[] = [];
    const utterance = {
      addSamples: (samples: Int16Array) => void receivedSamples.push(...samples),
      finish: async () => ({
        words: recognizeTones(Int16Array.from(receivedSamples)).map((word) => ({
          text: `w${word}`,
          pause: 0,
        })),
        pause: 0,
        score: -1,
      }),
    };
    return utterance as Partial<ReturnType<typeof recogniserPool.startUtterance>> as never;
  });
  return server;
}

/**
 * Resolves when the server has decoded all received audio. Decoding takes real time, so tests must
 * call this while they wait for a transcript on the fake clock. Otherwise, timeouts on that clock
 * could expire first.
 */
export async function waitForDecoder(): Promise<void> {
  while (process.getActiveResourcesInfo().includes("ProcessWrap")) {
    await new Promise((resolve) => realSetImmediate(resolve));
  }
}

/** Returns the numbers of the words in a transcript from `startToneServer`. */
export const parseToneWords = (text: string): number[] =>
  [...text.matchAll(/w(\d+)/gi)].map(([, word]) => Number(word));

/** Stores a signed-in user on the simulated phone, replacing any previous user. */
export async function signIn(
  server: TalvoranServer,
  phone: FaultyPhone,
  email = "ada@example.com",
): Promise<void> {
  const auth = server.signIn({ email });
  await runTimersUntil(
    phone.backendModules.call("StorageModule", "set", [
      "shared",
      { TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url, userInfo: { auth } },
    ]),
  );
}

/**
 * Opens the keyboard with everything that a dictation needs, but doesn't render the voice page. The
 * returned functions replace the page's controls.
 */
export async function openVoiceKeyboard(
  server: TalvoranServer,
  phone = new FaultyPhone(),
  signInUser = signIn,
) {
  const app = await phone.loadInApp("keyboard", loadKeyboardModules);
  globalThis.__IS_KEYBOARD__ = true;
  app.initI18n(app.KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  await signInUser(server, phone);
  phone.focusTextField();
  const hook = renderHook(
    () => {
      app.recorderHooks.useInitVoiceRecorder();
      app.useInitEventBus();
      app.useInitTrackedTranscript();
      app.useInitInputMethodEngine();
      useEffect(app.publishVoiceRecorderState, []);
      return app.recorderHooks.useVoiceRecorderActions();
    },
    (hookComponent) =>
      createElement(
        app.AppProvider,
        { keyboardId: KEYBOARD_ID, hostAppBundleId: "com.example.notes" },
        createElement(app.VoiceInit),
        hookComponent,
      ),
  );
  await advanceTime(100);
  const getRecorderState = () => app.useVoiceRecorderState.getState();
  return {
    ...app,
    phone,
    getRecorderState,
    changePhoneSettings: (settings: SettingsChange) => phone.settings.update(settings),
    /** Has the same effect as a tap on the voice button. */
    tapVoiceButton(mode = TRANSCRIPT): void {
      const { startRecording, stopRecording } = hook.current;
      const time = performance.now();
      if (!app.isDictationActive())
        app.ignoreRepeatedTap(() => fireAndForget(startRecording(mode)), time);
      else if (app.useDictation.getState().status === RECORDING) {
        app.ignoreRepeatedTap(() => fireAndForget(stopRecording()), time);
      }
    },
    cancelDictation(): void {
      app.forgetLastTap();
      fireAndForget(hook.current.cancelRecording());
    },
    retryDictation: () => fireAndForget(hook.current.retryProcessing()),
    /** Ends the keyboard's process without warning, as Android sometimes does. */
    killKeyboard(): void {
      hook.unmount();
      app.voiceRecorderService.destroy();
    },
  };
}

export type VoiceKeyboard = Awaited<ReturnType<typeof openVoiceKeyboard>>;
