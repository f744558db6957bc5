import { expect, it, vi } from "vitest";
import { MAIN_APP_ID, type SettingsChange } from "../../../phone/contract";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";
import { TestPhone } from "../../../phone/testing/TestPhone";
import { trackOpenMicrophones } from "../../../phone/testing/trackOpenMicrophones";
import { VoiceSessionModeEnum } from "../../foundation/native/stored/voiceEnums";

const { TRANSCRIPT, TRANSLATION } = VoiceSessionModeEnum;

const loadModules = async () => ({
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
  ["the disk is full", TRANSCRIPT, { diskSize: 0 }, "Something's not right"],
  ["no target language is selected for a translation", TRANSLATION, {}, "Select a target language"],
  ["there is no network connection", TRANSCRIPT, { online: false }, "No internet connection"],
])("shows a notice instead of starting dictation if %s", async (_, mode, settings, notice) => {
  const { phone } = await openSignedInPhone();
  const app = await phone.loadInApp("keyboard", loadModules);
  await app.initI18n(app.KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  // Dictate into the main app. In any other app, a missing network connection would open the main
  // app instead of showing a notice.
  phone.focusField(new FakeTextField(MAIN_APP_ID));
  phone.settings.update(settings);
  const onFailure = vi.fn();
  await app.startVoiceRecording(mode, "").catch(onFailure);
  expect(app.useNoticeState.getState().notice).toMatchObject({ message: notice });
  expect(app.isDictationActive()).toBe(false);
});

it.each([
  ["the user is signed out", "login", () => new TestPhone()],
  [
    "the system has suspended the main app",
    "main/home",
    async () => (await openSignedInPhone({ mainAppSuspended: true })).phone,
  ],
])("opens the main app instead of recording when %s", async (_, page, openPhone) => {
  const phone = await openPhone();
  const app = await phone.loadInApp("keyboard", loadModules);
  phone.focusTextField();
  await app.startVoiceRecording(TRANSCRIPT, "");
  expect(JSON.stringify(phone.getLogEntries())).toContain(`talvoran://${page}`);
  expect(app.isDictationActive()).toBe(false);
});

it("doesn't start dictation if the text field loses focus right after the voice button is tapped", async () => {
  const { phone } = await openSignedInPhone();
  const app = await phone.loadInApp("keyboard", loadModules);
  phone.focusField(new FakeTextField(MAIN_APP_ID));
  const starting = app.startVoiceRecording(TRANSCRIPT, "");
  phone.blurField();
  await starting;
  expect(app.isDictationActive()).toBe(false);
});

it("releases the microphone if a recording fails to start", async () => {
  const { phone } = await openSignedInPhone();
  const openMicrophone = vi.spyOn(phone.microphone, "open");
  const openMicrophones = trackOpenMicrophones(phone);
  const app = await phone.loadInApp("keyboard", loadModules);
  phone.focusField(new FakeTextField(MAIN_APP_ID));
  await app.startVoiceRecording(TRANSLATION, "");
  await vi.waitFor(() => {
    expect(openMicrophone).toHaveBeenCalledOnce();
    expect(openMicrophones()).toBe(0);
  });
});

it("releases the microphone if the user cancels the dictation before the microphone has opened", async () => {
  const { phone } = await openSignedInPhone({ computerMicrophone: false, openDelay: 60 });
  const openMicrophones = trackOpenMicrophones(phone);
  const app = await phone.loadInApp("keyboard", loadModules);
  phone.focusField(new FakeTextField(MAIN_APP_ID));
  const starting = app.startVoiceRecording(TRANSCRIPT, "");
  await new Promise((resolve) => setTimeout(resolve, 10));
  await app.cancelRecording();
  await starting;
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(openMicrophones()).toBe(0);
  expect(app.isDictationActive()).toBe(false);
});

it.each<[string, SettingsChange, string | undefined]>([
  ["after a recording has started", {}, "Dear Nora"],
  ["if a recording can't start because the device is offline", { online: false }, undefined],
])("doesn't leave the host app's text in shared storage %s", async (_, settings, expectedText) => {
  const { phone } = await openSignedInPhone({ computerMicrophone: false });
  const app = await phone.loadInApp("keyboard", loadModules);
  phone.focusTextField("Dear Nora");
  phone.settings.update(settings);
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
  const { text_insertion_point: insertionPoint } = row?.audio_context ?? {};
  expect(insertionPoint?.cursor_state.text_before_cursor).toBe(expectedText);
  await app.cancelRecording();
});
