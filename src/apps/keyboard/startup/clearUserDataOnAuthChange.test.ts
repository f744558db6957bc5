import { expect, it } from "vitest";
import { FakeTextFieldWithIds } from "../../../../phone/testing/FakeTextFieldWithIds";
import { findFilesContaining } from "../../../../phone/testing/findFilesContaining";
import { openSignedInPhone } from "../../../../phone/testing/openSignedInPhone";
import type { voiceHistoryActions } from "../../../services/history/voiceHistoryState";

const loadKeyboard = async () => ({
  ...(await import("./clearUserDataOnAuthChange")),
  ...(await import("../../../foundation/darwinEventBusService")),
  ...(await import("../../../foundation/storage/sharedStorageService")),
  ...(await import("../../../input-methods/settings/clientSettingsActions")),
  ...(await import("../../../input-methods/settings/keyboardSettingsState")),
  ...(await import("../../../keyboard-engine/host/keyboardInputService")),
  ...(await import("../../../keyboard-engine/transcript/transcriptTrackerService")),
  ...(await import("../../../services/account/userInfoState")),
  ...(await import("../../../services/voice/keyboardInputContext")),
});

async function openSignedInKeyboard() {
  const { phone, server, auth } = await openSignedInPhone();
  const app = await phone.loadInApp("keyboard", loadKeyboard);
  app.clearUserDataOnAuthChange();
  await app.userInfoActions.getUserInfo();
  return { ...app, phone, server, auth };
}

it.each([
  ["can be redone while the same user is signed in", true],
  ["can't be redone after the user has signed out", false],
])("an undone dictation %s", async (_, isSameUser) => {
  const {
    phone,
    transcriptTrackerService: tracker,
    sharedStorageService,
    ...app
  } = await openSignedInKeyboard();
  const field = new FakeTextFieldWithIds("com.example.notes");
  phone.focusField(field);
  await tracker.insertText("Dear Nora");
  await tracker.performUndo();
  expect(tracker.canRedo()).toBe(true);
  await app.keyboardInputService.waitForHostReports();
  phone.blurField();
  if (!isSameUser) await sharedStorageService.removeItem("userInfo");
  await app.darwinEventBusService.emit("onUserInfoUpdate");
  await expect.poll(() => "auth" in app.useUserInfoState.getState()).toBe(isSameUser);
  phone.focusField(field);
  // Edits run in order, so once this empty edit has run, the keyboard has restored the field's undo
  // history.
  await app.keyboardInputService.edit("dictation", async () => {});
  expect(tracker.canRedo()).toBe(isSameUser);
});

it.each<[string, (history: typeof voiceHistoryActions) => Promise<void>]>([
  ["deletes the history", (history) => history.deleteAllHistory()],
  ["turns the history off", (history) => history.keepHistoryFor(0)],
])("an undone dictation can't be redone after the user %s", async (_, remove) => {
  const { phone, transcriptTrackerService: tracker, ...app } = await openSignedInKeyboard();
  const field = new FakeTextFieldWithIds("com.example.notes");
  phone.focusField(field);
  await tracker.insertText("Dear Nora");
  await tracker.performUndo();
  await app.keyboardInputService.waitForHostReports();
  phone.blurField();
  const loadMain = () => import("../../../services/history/voiceHistoryState");
  await remove((await phone.loadInApp("main", loadMain)).voiceHistoryActions);
  phone.focusField(field);
  await app.keyboardInputService.edit("dictation", async () => {});
  expect(tracker.canRedo()).toBe(false);
});

it("deletes user data that the keyboard wrote between the sign-out and its notification", async () => {
  const { phone, server, auth, sharedStorageService, ...app } = await openSignedInKeyboard();
  const saveSettingsOnServer = (note: string) =>
    server.accounts.setKeyboardSettings(auth.user_id, { enabled_keyboards: [], note });
  saveSettingsOnServer("Ada's own");
  await app.clientSettingsActions.refreshFromServer();
  saveSettingsOnServer("Ada's own, and later");
  server.control.addRule({ path: "/user/sync_client_settings", delay: 100 });
  const pendingRefresh = app.clientSettingsActions.refreshFromServer();
  await sharedStorageService.removeItem("userInfo");
  await pendingRefresh;
  await app.storeKeyboardInputContext({ textBeforeCursor: "Ada's own" });
  await app.darwinEventBusService.emit("onUserInfoUpdate");
  await expect.poll(() => findFilesContaining(phone.folder, "Ada's own")).toEqual([]);
  expect(JSON.stringify(app.useKeyboardSettingsState.getState())).not.toContain("Ada's own");
});
