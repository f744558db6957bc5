import { expect, it } from "vitest";
import { filesWith } from "../../../../phone/testing/filesWith";
import { KnownText } from "../../../../phone/testing/KnownText";
import { signedInPhone } from "../../../../phone/testing/signedInPhone";

const load = async () => ({
  ...(await import("./followPerson")),
  ...(await import("../../../foundation/darwinEventBusService")),
  ...(await import("../../../foundation/storage/sharedStorageService")),
  ...(await import("../../../input-methods/settings/clientSettingsActions")),
  ...(await import("../../../keyboard-engine/host/keyboardInputService")),
  ...(await import("../../../keyboard-engine/transcript/transcriptTrackerService")),
  ...(await import("../../../services/account/userInfoState")),
  ...(await import("../../../services/voice/keyboardInputContext")),
});

async function start() {
  const { phone, server, auth } = await signedInPhone();
  const app = await phone.run("keyboard", load);
  app.followPerson();
  await app.userInfoActions.getUserInfo();
  return { ...app, phone, server, auth };
}

it("brings nothing back that the last person has taken back", async () => {
  const { phone, transcriptTrackerService: tracker, sharedStorageService, ...app } = await start();
  const field = new KnownText("com.example.notes");
  phone.focusField(field);
  await tracker.insertText("Dear Nora");
  await tracker.performUndo();
  expect(tracker.canRedo()).toBe(true);
  phone.blurField();
  await sharedStorageService.removeItem("userInfo");
  await app.darwinEventBusService.emit("onUserInfoUpdate");
  await expect.poll(() => app.useUserInfoState.getState()).toEqual({});
  phone.focusField(field);
  // After the look at the field, which runs before this.
  await app.keyboardInputService.edit("dictation", async () => {});
  expect(tracker.canRedo()).toBe(false);
});

it("keeps nothing of a person who has signed out before it hears of that", async () => {
  const { phone, server, auth, sharedStorageService, ...app } = await start();
  server.accounts.setKeyboardSettings(auth.user_id, { enabled_keyboards: [], note: "Ada's own" });
  server.control.addRule({ path: "/user/sync_client_settings", delay: 100 });
  const synced = app.clientSettingsActions.refreshFromServer();
  await sharedStorageService.removeItem("userInfo");
  await synced;
  await app.storeKeyboardInputContext({ textBeforeCursor: "Ada's own" });
  await app.darwinEventBusService.emit("onUserInfoUpdate");
  await expect.poll(() => filesWith(phone.folder, "Ada's own")).toEqual([]);
});
