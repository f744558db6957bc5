import { onTestFinished, vi } from "vitest";
import type { SettingsChange } from "../../../../phone/contract";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";
import type { ResponseRule } from "../../../../server/ServerControl";
import { startTalvoranServer } from "../../../../server/startTalvoranServer";
import {
  VoiceRecorderStatusEnum,
  type VoiceSessionModeEnum,
} from "../../../foundation/native/stored/voiceEnums";

const loadModules = async () => ({
  ...(await import("../voiceRecorderService")),
  ...(await import("../dictation")),
  ...(await import("../keyboardInputContext")),
  ...(await import("../../audio/microphoneRecorderService")),
  ...(await import("../../api/apiHost")),
  ...(await import("../../history/voiceHistoryService")),
  ...(await import("../../../foundation/native/network")),
  ...(await import("../../../foundation/settings/appSettingService")),
  ...(await import("../../../foundation/storage/sharedStorageService")),
  ...(await import("../../../i18n/initI18n")),
  ...(await import("../../../locales/keyboard/localeFilesMap")),
});

export const SOCKET_PATH = "/ws/rt_voice_flow";

/**
 * Opens a keyboard that is ready to dictate, with a signed-in user and its own development server.
 */
export async function openDictation(settings: SettingsChange = {}) {
  const server = await startTalvoranServer();
  const phone = new FaultyPhone(settings);
  const app = await phone.loadInApp("keyboard", loadModules);
  globalThis.__IS_KEYBOARD__ = true;
  onTestFinished(async () => {
    globalThis.__IS_KEYBOARD__ = undefined;
    app.voiceRecorderService.destroy();
    await server.close();
  });
  await app.initI18n(app.KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  await app.setTalvoranAPIHost(server.url);
  const auth = server.signIn({ email: "someone@example.com" });
  await app.sharedStorageService.setItem("userInfo", {
    auth: { ...auth },
    translation_settings: { target_languages: ["de"] },
  });
  app.microphoneRecorderService.initialize();
  app.voiceRecorderService.initialize();
  const voiceRecorder = app.voiceRecorderService;
  await vi.waitFor(() => {
    if (!voiceRecorder.webSocketService.isConnected())
      throw new Error("The WebSocket connection isn't open.");
  }, 10_000);

  return {
    ...app,
    phone,
    server,
    voiceRecorder,
    /**
     * Changes the server's next response. By default, the rule applies to the transcript that the
     * server sends over the WebSocket.
     */
    addResponseRule: (rule: Partial<ResponseRule>) =>
      server.control.addRule({ path: SOCKET_PATH, at: "result", ...rule }),
    selectMode: (voiceSessionMode: VoiceSessionModeEnum, selectedText = "") =>
      app.storeKeyboardInputContext({
        voiceSessionMode,
        selectedText,
      }),
    /** Waits until the dictation has succeeded, failed or been cancelled. */
    async waitForOutcome(timeout = 30_000) {
      const { SUCCESS, ERROR, IDLE } = VoiceRecorderStatusEnum;
      await vi.waitFor(
        () => {
          if (![SUCCESS, ERROR, IDLE].includes(voiceRecorder.state.status))
            throw new Error("The dictation hasn't ended.");
        },
        { timeout, interval: 10 },
      );
      return voiceRecorder.state;
    },
    /** Reads the dictation's row from the history. */
    async readHistoryRow(audioId = voiceRecorder.state.audioId ?? "") {
      const row = await app.voiceHistoryService.getHistoryByAudioId(audioId);
      return row && { status: row.status, text: row.refined_text, duration: row.duration };
    },
    /** Returns the messages that the server has received over the WebSocket. */
    getSentMessages: () =>
      server.control
        .getLog()
        .filter(({ path, message }) => path === SOCKET_PATH && message)
        .map(({ message }) => message as Record<string, unknown>),
    getUploadCount: () =>
      server.control.getLog().filter(({ path }) => path === "/ai/voice_flow").length,
  };
}
