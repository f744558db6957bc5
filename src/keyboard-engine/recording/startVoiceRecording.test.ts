import { expect, it, vi } from "vitest";
import { MAIN_APP_ID, type SettingsChange } from "../../../phone/contract";
import { countMicrophones } from "../../../phone/testing/countMicrophones";
import { PlainText } from "../../../phone/testing/PlainText";
import { signedInPhone } from "../../../phone/testing/signedInPhone";
import { TranscriptionModeEnum } from "./speechModeState";

const { DICTATION, TRANSLATION } = TranscriptionModeEnum;

const load = async () => ({
  ...(await import("./cancelVoiceRecording")),
  ...(await import("./startVoiceRecording")),
  ...(await import("../../services/voice/voiceRecorderService")),
  ...(await import("../notices/notice")),
  ...(await import("./speechModeState")),
  ...(await import("../../i18n/initI18n")),
  ...(await import("../../locales/keyboard/localeFilesMap")),
});

it.each<[string, TranscriptionModeEnum, SettingsChange, string]>([
  ["a full phone", DICTATION, { diskSize: 0 }, "Something's not right"],
  ["no target language", TRANSLATION, {}, "Select a target language"],
  ["no network", DICTATION, { online: false }, "No internet connection"],
])("%s: the controls rest, and a notice says why", async (_, mode, settings, notice) => {
  const { phone } = await signedInPhone();
  const app = await phone.run("keyboard", load);
  await app.initI18n(app.KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  // Elsewhere the main app would open and tell what is missing.
  phone.focusField(new PlainText(MAIN_APP_ID));
  phone.settings.change(settings);
  app.speechModeActions.updateSpeechMode({
    interactionMode: app.InteractionModeEnum.HANDS_FREE,
  });
  const failure = vi.fn();
  await app.startVoiceRecording(mode, "").catch(failure);
  expect(app.useNoticeState.getState().notice).toMatchObject({ message: notice });
  expect(app.speechModeActions.getSpeechModeState()).toMatchObject({
    interactionMode: app.InteractionModeEnum.IDLE,
  });
});

it("closes the microphone that has opened for a start that comes to nothing", async () => {
  const { phone } = await signedInPhone();
  const open = vi.spyOn(phone.microphone, "open");
  const openMicrophones = countMicrophones(phone);
  const app = await phone.run("keyboard", load);
  phone.focusField(new PlainText(MAIN_APP_ID));
  await app.startVoiceRecording(TRANSLATION, "");
  await vi.waitFor(() => {
    expect(open).toHaveBeenCalledOnce();
    expect(openMicrophones()).toBe(0);
  });
});

it("leaves no microphone open when the start is cancelled while it opens", async () => {
  const { phone } = await signedInPhone({ computerMicrophone: false, openDelay: 60 });
  const openMicrophones = countMicrophones(phone);
  const app = await phone.run("keyboard", load);
  phone.focusField(new PlainText(MAIN_APP_ID));
  const isOver = app.startVoiceRecording(DICTATION, "");
  await new Promise((resolve) => setTimeout(resolve, 10));
  await app.cancelVoiceRecording();
  // As the keyboard does when it hears of it.
  await app.voiceRecorderService.stopService();
  await isOver;
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(openMicrophones()).toBe(0);
  expect(app.speechModeActions.getSpeechModeState().interactionMode).toBe("idle");
});
