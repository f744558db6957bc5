// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { openSignedInPhone } from "../../../../../../phone/testing/openSignedInPhone";
import { renderHook } from "../../../../../../phone/testing/renderHook";

vi.mock("../../navigation/navigationRef", () => ({ navigationRef: { isReady: () => false } }));

async function openApp() {
  const { phone, server, auth } = await openSignedInPhone();
  phone.showApp("main");
  const app = await phone.loadInApp("main", async () => ({
    ...(await import("../authInfo")),
    ...(await import("../accountDeletion")),
    ...(await import("../scheduledDeletions")),
    ...(await import("../signOut")),
    ...(await import("../../../../../foundation/storage/localStorageService")),
    ...(await import("../../../../../services/account/userInfoState")),
    ...(await import("../../../../../services/history/voiceHistoryService")),
    ...(await import("./deactivateAccount")),
    ...(await import("../../../../../services/account/userInfoService")),
    ...(await import("../../../../../ui/overlays/GlobalToast")),
  }));
  const toasts: unknown[] = [];
  app.setToastController({
    show: ({ id }) => toasts.push(id),
    close() {},
    closeAll() {},
    isActive: (id) => toasts.includes(id),
    renderVariant: (_, message) => {
      toasts.push(message);
      return () => null as never;
    },
  });
  return { ...app, phone, server, auth, toasts };
}

it.each([
  ["free disk space", {}],
  ["full disk", { diskSize: 0 }],
])("deletes the account and its dictations and signs the user out (%s)", async (_, settings) => {
  const { deactivateAccount, userInfoService, server, auth, phone, ...app } = await openApp();
  const { repository } = app.voiceHistoryService;
  await repository.create({ user_id: auth.user_id, refined_text: "Mine." });
  phone.settings.update(settings);
  expect(await deactivateAccount("  too quiet ")).toBe(true);
  expect(await repository.getAll()).toEqual([]);
  const request = server.control.getLog().find(({ path }) => path === "/user/delete_account");
  expect(request?.body).toEqual({ reason: "too quiet" });
  await expect.poll(() => userInfoService.isLogin()).toBe(false);
});

it("shows the same error only once when the server rejects the account deletion twice", async () => {
  const { deactivateAccount, userInfoService, server, toasts } = await openApp();
  const errorResponse = { status: "ERROR", message: "Not today." };
  for (const _ of [1, 2]) {
    server.control.addRule({ path: "/user/delete_account", status: 400, body: errorResponse });
    expect(await deactivateAccount("")).toBe(false);
  }
  expect(toasts.filter((toast) => toast === "Not today.")).toHaveLength(1);
  expect(await userInfoService.isLogin()).toBe(true);
});

it.each([
  ["deletes the dictations of a deleted account", true],
  ["keeps the dictations of an account that still exists", false],
])("%s if the response to the account deletion request is lost", async (_, isDeleted) => {
  const { deactivateAccount, userInfoService, server, auth, ...app } = await openApp();
  renderHook(app.useInitAuthInfo);
  const { repository } = app.voiceHistoryService;
  await repository.create({ user_id: auth.user_id, refined_text: "Mine." });
  await repository.create({ user_id: "another", refined_text: "Theirs." });
  if (isDeleted) server.accounts.delete(auth.user_id);
  server.control.addRule({ path: "/user/delete_account", drop: true });
  expect(await deactivateAccount("")).toBe(false);
  const readPendingDeletion = () => app.localStorageService.getItem("closing-account");
  await expect.poll(readPendingDeletion).toBeNull();
  // Simulate a session that expires months later. This must not delete the dictations.
  if (!isDeleted) {
    server.accounts.signOut(auth.user_id);
    await app.userInfoActions.refreshUserInfo();
  }
  await expect.poll(() => userInfoService.isLogin()).toBe(false);
  await app.waitForSignOut();
  const remainingTexts = (await repository.getAll()).map(({ refined_text }) => refined_text);
  expect(remainingTexts).toEqual(isDeleted ? ["Theirs."] : ["Mine.", "Theirs."]);
});

it("keeps the dictations if a captive portal responds to the account deletion with status 401", async () => {
  const { deactivateAccount, server, auth, ...app } = await openApp();
  const { repository } = app.voiceHistoryService;
  await repository.create({ user_id: auth.user_id, refined_text: "Mine." });
  server.control.addRule({ path: "*", times: 0, status: 401, body: "<html>", type: "text/html" });
  expect(await deactivateAccount("")).toBe(false);
  await app.checkPendingAccountDeletions();
  expect(await repository.getAll()).toHaveLength(1);
});

it("deletes a deleted account's local data without signing out a user who has signed in since", async () => {
  const { deactivateAccount, userInfoActions, server, auth, ...app } = await openApp();
  const { repository } = app.voiceHistoryService;
  await repository.create({ user_id: auth.user_id, refined_text: "Mine." });
  server.control.addRule({ path: "/user/delete_account", delay: 300 });
  const deactivation = deactivateAccount("");
  await expect.poll(() => server.control.peekRule("/user/delete_account")).toBeNull();
  await userInfoActions.clearUserInfo();
  const { link: _, ...grace } = server.signIn({ email: "grace@example.com" });
  await userInfoActions.setUserInfo(() => ({ auth: grace }));
  expect(await deactivation).toBe(true);
  expect(await repository.getAll()).toEqual([]);
  expect((await userInfoActions.getUserInfo())?.auth).toEqual(grace);
});

it.each([
  ["confirms the account deletion", {}],
  [
    "rejects the account deletion",
    { status: 400, body: { status: "ERROR", message: "Not today." } },
  ],
  ["drops the connection", { drop: true }],
])("deletes the local data if the user signs out before the server %s", async (_, responseRule) => {
  const { deactivateAccount, server, auth, phone, ...app } = await openApp();
  const { repository } = app.voiceHistoryService;
  await repository.create({ user_id: auth.user_id, refined_text: "Mine." });
  await repository.create({ user_id: "another", refined_text: "Theirs." });
  server.control.addRule({ path: "/user/delete_account", delay: 500, ...responseRule });
  const deactivation = deactivateAccount("");
  await expect.poll(() => server.control.peekRule("/user/delete_account")).toBeNull();
  await app.authInfoActions.logout();
  const remainingTexts = (await repository.getAll()).map(({ refined_text }) => refined_text);
  expect(remainingTexts).toEqual(["Theirs."]);

  // The user signs in again. Their new dictations must not be deleted.
  await deactivation;
  await app.localStorageService.setItem("sign-in-requested-at", Date.now());
  const { link: _link, ...newAuth } = server.signIn({ email: "ada@example.com" });
  await app.authInfoActions.loginWithAuthInfo(newAuth);
  await repository.create({ user_id: newAuth.user_id, refined_text: "New." });
  await app.finishScheduledDeletion();
  expect(await repository.getAll()).toHaveLength(2);
});

it("after an offline sign-out, deletes a deleted account's local data when the device is back online", async () => {
  const { deactivateAccount, server, auth, phone, ...app } = await openApp();
  renderHook(app.useInitAuthInfo);
  const { repository } = app.voiceHistoryService;
  await repository.create({ user_id: auth.user_id, refined_text: "Mine." });
  server.control.addRule({ path: "/user/delete_account", dropResponse: true });
  server.control.addRule({ path: "/user/get_user_info", drop: true });
  expect(await deactivateAccount("")).toBe(false);
  await expect.poll(() => server.control.peekRule("/user/get_user_info")).toBeNull();
  phone.settings.update({ online: false });
  await app.authInfoActions.logout();
  expect(await repository.getAll()).toHaveLength(1);
  phone.settings.update({ online: true });
  await expect.poll(() => repository.getAll()).toEqual([]);
});
