import { createElement, useEffect } from "react";
import { onTestFinished, vi } from "vitest";
import { KEYBOARD_ID, type SettingsChange } from "../../../../../phone/contract";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { advanceTime, runTimersUntil } from "../../../../../phone/testing/fakeTime";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { hearTones } from "../../../../../phone/testing/toneWords";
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

const nextTurn = setImmediate;

const load = async () => ({
  ...(await import("../../startup/resetOnAuthChange")),
  ...(await import("../../startup/VoiceInit")),
  ...(await import("../../shell/AppProvider")),
  ...(await import("../../useInitEventBus")),
  ...(await import("../ignoreRepeatedTap")),
  ...(await import("../../../../foundation/storage/sharedStorageService")),
  ...(await import("../../../../i18n/initI18n")),
  ...(await import("../../../../keyboard-engine/composition/inputMethodEngineService")),
  ...(await import("../../../../keyboard-engine/composition/useInitInputMethodEngine")),
  ...(await import("../../../../keyboard-engine/host/keyboardInputService")),
  controls: await import("../../../../keyboard-engine/recording/keyboardRecorderHooks"),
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

/** A server that hears words made of tones, and writes "w3 w4". */
export async function startToneServer(options?: ServerOptions): Promise<TalvoranServer> {
  const server = await startTalvoranServer(options);
  onTestFinished(() => server.close());
  const { recogniser } = server.dictation;
  vi.spyOn(recogniser, "warmUp").mockImplementation(() => {});
  vi.spyOn(recogniser, "begin").mockImplementation(() => {
    const heard: number[] = [];
    const utterance = {
      feed: (samples: Int16Array) => void heard.push(...samples),
      end: async () => ({
        words: hearTones(Int16Array.from(heard)).map((word) => ({ text: `w${word}`, pause: 0 })),
        pause: 0,
        score: -1,
      }),
    };
    return utterance as Partial<ReturnType<typeof recogniser.begin>> as never;
  });
  return server;
}

/** Resolves when that server has decoded what it was sent: only then may a test's clock run on. */
export async function decoded(): Promise<void> {
  while (process.getActiveResourcesInfo().includes("ProcessWrap")) {
    await new Promise((resolve) => nextTurn(resolve));
  }
}

/** The words of a text that such a server has written. */
export const tonesIn = (text: string): number[] =>
  [...text.matchAll(/w(\d+)/gi)].map(([, word]) => Number(word));

/** For a phone on which nobody is signed in, or somebody else. */
export async function signIn(
  server: TalvoranServer,
  phone: FaultyPhone,
  email = "ada@example.com",
): Promise<void> {
  const auth = server.signIn({ email });
  await runTimersUntil(
    phone.own.call("StorageModule", "set", [
      "shared",
      { TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url, userInfo: { auth } },
    ]),
  );
}

/** The keyboard's voice page without its picture, with its controls. */
export async function openVoiceKeyboard(
  server: TalvoranServer,
  phone = new FaultyPhone(),
  enter = signIn,
) {
  const app = await phone.run("keyboard", load);
  globalThis.__IS_KEYBOARD__ = true;
  app.initI18n(app.KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  await enter(server, phone);
  phone.focusText();
  const mounted = renderHook(
    () => {
      app.controls.useInitVoiceRecorder();
      app.useInitEventBus();
      app.useInitTrackedTranscript();
      app.useInitInputMethodEngine();
      useEffect(app.publishVoiceRecorderState, []);
      return app.controls.useVoiceRecorderActions();
    },
    (controls) =>
      createElement(
        app.AppProvider,
        { keyboardId: KEYBOARD_ID, hostAppBundleId: "com.example.notes" },
        createElement(app.VoiceInit),
        controls,
      ),
  );
  await advanceTime(100);
  const shown = () => app.useVoiceRecorderState.getState();
  return {
    ...app,
    phone,
    shown,
    change: (settings: SettingsChange) => phone.settings.change(settings),
    /** What a tap on the voice button does. */
    tap(mode = TRANSCRIPT): void {
      const { startRecording, stopRecording } = mounted.current;
      const now = performance.now();
      if (!app.isDictationActive())
        app.ignoreRepeatedTap(() => fireAndForget(startRecording(mode)), now);
      else if (app.useDictation.getState().status === RECORDING) {
        app.ignoreRepeatedTap(() => fireAndForget(stopRecording()), now);
      }
    },
    cancel(): void {
      app.forgetLastTap();
      fireAndForget(mounted.current.cancelRecording());
    },
    retry: () => fireAndForget(mounted.current.retryProcessing()),
    /** The system ends it without a word. */
    kill(): void {
      mounted.unmount();
      app.voiceRecorderService.destroy();
    },
  };
}

export type VoiceKeyboard = Awaited<ReturnType<typeof openVoiceKeyboard>>;
