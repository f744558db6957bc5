import { expect, it } from "vitest";
import { FakeTextFieldWithIds } from "../../../../phone/testing/FakeTextFieldWithIds";
import { filesWith } from "../../../../phone/testing/filesWith";
import { signedInPhone } from "../../../../phone/testing/signedInPhone";
import type { voiceHistoryActions } from "../../../services/history/voiceHistoryState";

const load = async () => ({
  ...(await import("./resetOnAuthChange")),
  ...(await import("../../../foundation/darwinEventBusService")),
  ...(await import("../../../foundation/storage/sharedStorageService")),
  ...(await import("../../../input-methods/settings/clientSettingsActions")),
  ...(await import("../../../input-methods/settings/keyboardSettingsState")),
  ...(await import("../../../keyboard-engine/host/keyboardInputService")),
  ...(await import("../../../keyboard-engine/transcript/transcriptTrackerService")),
  ...(await import("../../../services/account/userInfoState")),
  ...(await import("../../../services/voice/keyboardInputContext")),
});

async function start() {
  const { phone, server, auth } = await signedInPhone();
  const app = await phone.run("keyboard", load);
  app.resetOnAuthChange();
  await app.userInfoActions.getUserInfo();
  return { ...app, phone, server, auth };
}

it.each([
  ["the same person", true],
  ["the next one", false],
])("what was taken back can be done again by %s: %s", async (_, isSame) => {
  const { phone, transcriptTrackerService: tracker, sharedStorageService, ...app } = await start();
  const field = new FakeTextFieldWithIds("com.example.notes");
  phone.focusField(field);
  await tracker.insertText("Dear Nora");
  await tracker.performUndo();
  expect(tracker.canRedo()).toBe(true);
  await app.keyboardInputService.waitForHost();
  phone.blurField();
  if (!isSame) await sharedStorageService.removeItem("userInfo");
  await app.darwinEventBusService.emit("onUserInfoUpdate");
  await expect.poll(() => "auth" in app.useUserInfoState.getState()).toBe(isSame);
  phone.focusField(field);
  // After the look at the field, which runs before this.
  await app.keyboardInputService.edit("dictation", async () => {});
  expect(tracker.canRedo()).toBe(isSame);
});

it.each<[string, (history: typeof voiceHistoryActions) => Promise<void>]>([
  ["deletes the history", (history) => history.deleteAllHistory()],
  ["turns the history off", (history) => history.keepHistoryFor(0)],
])("forgets a dictation that was undone when the user %s", async (_, remove) => {
  const { phone, transcriptTrackerService: tracker, ...app } = await start();
  const field = new FakeTextFieldWithIds("com.example.notes");
  phone.focusField(field);
  await tracker.insertText("Dear Nora");
  await tracker.performUndo();
  await app.keyboardInputService.waitForHost();
  phone.blurField();
  const loadMain = () => import("../../../services/history/voiceHistoryState");
  await remove((await phone.run("main", loadMain)).voiceHistoryActions);
  phone.focusField(field);
  await app.keyboardInputService.edit("dictation", async () => {});
  expect(tracker.canRedo()).toBe(false);
});

it("keeps nothing of a person who has signed out before it hears of that", async () => {
  const { phone, server, auth, sharedStorageService, ...app } = await start();
  const choose = (note: string) =>
    server.accounts.setKeyboardSettings(auth.user_id, { enabled_keyboards: [], note });
  choose("Ada's own");
  await app.clientSettingsActions.refreshFromServer();
  choose("Ada's own, and later");
  server.control.addRule({ path: "/user/sync_client_settings", delay: 100 });
  const synced = app.clientSettingsActions.refreshFromServer();
  await sharedStorageService.removeItem("userInfo");
  await synced;
  await app.storeKeyboardInputContext({ textBeforeCursor: "Ada's own" });
  await app.darwinEventBusService.emit("onUserInfoUpdate");
  await expect.poll(() => filesWith(phone.folder, "Ada's own")).toEqual([]);
  expect(JSON.stringify(app.useKeyboardSettingsState.getState())).not.toContain("Ada's own");
});
