import { expect, it, vi } from "vitest";
import { MAIN_APP_ID, type SettingsChange } from "../../../phone/contract";
import { countMicrophones } from "../../../phone/testing/countMicrophones";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { TestPhone } from "../../../phone/testing/phone";
import { signedInPhone } from "../../../phone/testing/signedInPhone";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";

const { TRANSCRIPT, TRANSLATION } = VoiceSessionModeEnum;

const load = async () => ({
  ...(await import("./voiceControls")),
  ...(await import("./startVoiceRecording")),
  ...(await import("../../foundation/storage/sharedStorageService")),
  ...(await import("../../services/history/voiceHistoryService")),
  ...(await import("../../services/voice/voiceRecorderService")),
  ...(await import("../notices/notice")),
  ...(await import("../../services/voice/dictation")),
  ...(await import("../../i18n/initI18n")),
  ...(await import("../../locales/keyboard/localeFilesMap")),
});

it.each<[string, VoiceSessionModeEnum, SettingsChange, string]>([
  ["a full phone", TRANSCRIPT, { diskSize: 0 }, "Something's not right"],
  ["no target language", TRANSLATION, {}, "Select a target language"],
  ["no network", TRANSCRIPT, { online: false }, "No internet connection"],
])("%s: the controls rest, and a notice says why", async (_, mode, settings, notice) => {
  const { phone } = await signedInPhone();
  const app = await phone.run("keyboard", load);
  await app.initI18n(app.KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  // Elsewhere the main app would open and tell what is missing.
  phone.focusField(new FakeTextField(MAIN_APP_ID));
  phone.settings.change(settings);
  const failure = vi.fn();
  await app.startVoiceRecording(mode, "").catch(failure);
  expect(app.useNoticeState.getState().notice).toMatchObject({ message: notice });
  expect(app.isDictationActive()).toBe(false);
});

it.each([
  ["nobody is signed in", "login", () => new TestPhone()],
  [
    "the system has put the main app to sleep",
    "main/home",
    async () => (await signedInPhone({ mainAppSuspended: true })).phone,
  ],
])("opens the main app where %s", async (_, page, getPhone) => {
  const phone = await getPhone();
  const app = await phone.run("keyboard", load);
  phone.focusText();
  await app.startVoiceRecording(TRANSCRIPT, "");
  expect(JSON.stringify(phone.log())).toContain(`talvoran://${page}`);
  expect(app.isDictationActive()).toBe(false);
});

it("takes a field that has left since the tap for no failure of its own", async () => {
  const { phone } = await signedInPhone();
  const app = await phone.run("keyboard", load);
  phone.focusField(new FakeTextField(MAIN_APP_ID));
  const isOver = app.startVoiceRecording(TRANSCRIPT, "");
  phone.blurField();
  await isOver;
  expect(app.isDictationActive()).toBe(false);
});

it("closes the microphone that has opened for a start that comes to nothing", async () => {
  const { phone } = await signedInPhone();
  const open = vi.spyOn(phone.microphone, "open");
  const openMicrophones = countMicrophones(phone);
  const app = await phone.run("keyboard", load);
  phone.focusField(new FakeTextField(MAIN_APP_ID));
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
  phone.focusField(new FakeTextField(MAIN_APP_ID));
  const isOver = app.startVoiceRecording(TRANSCRIPT, "");
  await new Promise((resolve) => setTimeout(resolve, 10));
  await app.cancelRecording();
  await isOver;
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(openMicrophones()).toBe(0);
  expect(app.isDictationActive()).toBe(false);
});

it.each<[string, SettingsChange, string | undefined]>([
  ["the recording has begun", {}, "Dear Nora"],
  ["there is no network", { online: false }, undefined],
])("deletes the stored text around the caret once %s", async (_, settings, recorded) => {
  const { phone } = await signedInPhone({ computerMicrophone: false });
  const app = await phone.run("keyboard", load);
  phone.focusText("Dear Nora");
  phone.settings.change(settings);
  await app.startVoiceRecording(TRANSCRIPT, "");
  await vi.waitFor(async () => {
    const stored = await app.sharedStorageService.getItem("keyboardInputContext");
    expect(stored).toEqual({
      hostAppBundleId: "com.example.notes",
      keyboardType: 0,
      returnType: 0,
      voiceSessionMode: TRANSCRIPT,
    });
  });
  const row = await app.voiceHistoryService.getHistoryByAudioId(
    app.useDictation.getState().audioId,
  );
  const { text_insertion_point: place } = row?.audio_context ?? {};
  expect(place?.cursor_state.text_before_cursor).toBe(recorded);
  await app.cancelRecording();
});
