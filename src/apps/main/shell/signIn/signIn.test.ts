// @vitest-environment jsdom

import { readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, it, onTestFinished, vi } from "vitest";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { filesWith } from "../../../../../phone/testing/filesWith";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { signedInPhone } from "../../../../../phone/testing/signedInPhone";
import type { Rule } from "../../../../../server/Control";
import { startTalvoranServer } from "../../../../../server/startTalvoranServer";
import type { Pages } from "../testing/Pages";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("../navigation/navigationRef", () => pages);

const load = async () => ({
  ...(await import("./authInfo")),
  ...(await import("./signIn")),
  ...(await import("./getWebpageHost")),
  ...(await import("./accountDeletion")),
  ...(await import("./scheduledDeletions")),
  ...(await import("../firstRoute/checkPermissionAndOnboarding")),
  ...(await import("../firstRoute/routeQueue")),
  ...(await import("../testing/Pages")),
  ...(await import("../../screens/debug/seesDebugPage")),
  ...(await import("../../../../foundation/native/FileSystemModule")),
  ...(await import("../../../../foundation/settings/appSettingService")),
  ...(await import("../../../../foundation/storage/localStorageService")),
  ...(await import("../../../../foundation/storage/sharedStorageService")),
  ...(await import("../../../../services/account/requests/deleteAccount")),
  ...(await import("../../../../services/account/userInfoService")),
  ...(await import("../../../../services/account/userInfoState")),
  ...(await import("../../../../services/account/usage/userUsageState")),
  ...(await import("../../../../services/api/apiHost")),
  ...(await import("../../../../services/api/securityService")),
  ...(await import("../../../../services/history/exportHistory")),
  ...(await import("../../../../services/history/voiceHistoryService")),
  ...(await import("../../../../services/voice/voiceRecorderService")),
  ...(await import("../../../../ui/overlays/GlobalToast")),
});

const MINUTE = 60_000;

async function openApp() {
  const server = await startTalvoranServer();
  onTestFinished(() => server.close());
  const phone = new FaultyPhone();
  phone.show("main");
  const app = await phone.run("main", load);
  pages.navigationRef = new app.Pages();
  pages.navigationRef.navigate("Login");
  await app.setTalvoranAPIHost(server.url);
  const signIn = async (email = "ada@example.com") => {
    await app.authInfoActions.loginWithEmail();
    const link = server.signIn({ email });
    await app.authInfoActions.loginWithAuthInfo({ ...link });
    return link;
  };
  return { ...app, phone, server, signIn };
}

it("opens the website for the provider, in the app's language", async () => {
  const { phone, authInfoActions, server } = await openApp();
  await authInfoActions.loginWithApple();
  await expect
    .poll(() => phone.main.webPage?.url)
    .toMatch(
      `${server.url}/login/apple?client_platform=android&client_scheme=talvoran%3A%2F%2Flogin&language=`,
    );
});

it.each([
  ["https://api.talvoran.example", "https://www.talvoran.example"],
  ["http://192.168.0.7:4600", "https://test.talvoran.example"],
  ["https://test-api.talvoran.example", "https://test.talvoran.example"],
  ["https://api.elsewhere.example", BUILD_VALUES.WWW_PROJECT_HOST],
])("whoever uses the server %s signs in on %s", async (api, website) => {
  const { setTalvoranAPIHost, getWebpageHost } = await openApp();
  await setTalvoranAPIHost(api);
  expect(await getWebpageHost()).toBe(website);
});

it.each([
  ["who has just asked for it", 0, {}, true],
  ["who took almost an hour", 59 * MINUTE, {}, true],
  ["who asked long ago", 61 * MINUTE, {}, false],
  ["whose clock was set back by a day", -24 * 60 * MINUTE, {}, true],
  ["who never asked", null, {}, false],
  ["without an account", 0, { user_id: "" }, false],
  ["without an address", 0, { email: "" }, false],
  ["without a way in", 0, { access_token: undefined }, false],
  ["without a credential", 0, { refresh_token: "" }, false],
])("a link and somebody %s", async (_, age, change, signsIn) => {
  const { server, authInfoActions, userInfoService, localStorageService } = await openApp();
  if (age !== null) await localStorageService.setItem("sign-in-requested-at", Date.now() - age);
  const link = { ...server.signIn({ email: "ada@example.com" }), ...change };
  await authInfoActions.loginWithAuthInfo(link);
  expect(await userInfoService.isLogin()).toBe(signsIn);
  expect(pages.navigationRef.names).toEqual(signsIn ? ["Init"] : ["Init", "Login"]);

  if (!signsIn) return;
  // Having asked lets one person in, once.
  await userInfoService.clearUserInfo();
  await authInfoActions.loginWithAuthInfo({ ...server.signIn({ email: "eve@example.com" }) });
  expect(await userInfoService.isLogin()).toBe(false);
});

it("tells the keyboard of a sign-out, although the phone fails to at first", async () => {
  const { phone, signIn, authInfoActions } = await openApp();
  const { resetOnAuthChange, useUserInfoState } = await phone.run("keyboard", async () => ({
    ...(await import("../../../keyboard/startup/resetOnAuthChange")),
    ...(await import("../../../../services/account/userInfoState")),
  }));
  resetOnAuthChange();
  await signIn();
  await expect.poll(() => useUserInfoState.getState().email).toBe("ada@example.com");
  let posts = 0;
  phone.trouble = (step) => ({ fails: step === "NotificationBusModule.post" && ++posts <= 5 });
  await authInfoActions.logout();
  await expect.poll(() => useUserInfoState.getState()).toEqual({});
});

it.each<[string, string, number?]>([
  ["", "nothing"],
  ["QVAudioRecorderModule.stopService", "the recorder"],
  ["NetworkModule.close", "the connection"],
  ["NotificationBusModule.post", "the way to the other app"],
  ["DatabaseModule.select", "the history"],
  ["InAppBrowserModule.close", "the browser"],
  ["StorageModule", "the storage, for a second", 1000],
])("a sign-out leaves nobody in while %s fails (%s)", async (failing, _, lasts = MINUTE) => {
  const { phone, signIn, authInfoActions, ...app } = await openApp();
  await signIn();
  await app.userUsageActions.refreshUserUsage();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  if (failing) phone.failFor(lasts, failing);
  pages.navigationRef.navigate("Main");
  await soon(phone, Promise.all([1, 2, 3].map(() => authInfoActions.logout())));
  vi.advanceTimersByTime(MINUTE);
  expect(await app.sharedStorageService.getItem("userInfo")).toBeNull();
  expect(app.useUserInfoState.getState()).toEqual({});
  expect(pages.navigationRef.names).toEqual(["Init"]);
  expect(app.voiceRecorderService.webSocketService.isConnected()).toBe(false);
});

it("leaves no exported history and no notice of the server to the next user", async () => {
  const { phone, signIn, authInfoActions, ...app } = await openApp();
  const keyboard = await phone.run("keyboard", async () => ({
    ...(await import("../../../keyboard/useInitEventBus")),
    ...(await import("../../../../services/voice/importantNotificationStore")),
  }));
  renderHook(keyboard.useInitEventBus);
  const { user_id } = await signIn();
  const display = { title: "Ada, your card was declined" };
  await keyboard.importantNotificationActions.receiveImportantNotification({
    android: { display },
  });
  await app.voiceHistoryService.addHistory({ user_id, refined_text: "Dear Nora" });
  const copy = await app.exportHistory();
  expect(filesWith(phone.folder, "Dear Nora")).toContain(copy);
  await authInfoActions.logout();
  expect(filesWith(phone.folder, "Dear Nora")).not.toContain(copy);
  await expect.poll(() => keyboard.useImportantNotificationState.getState()).toBeNull();
  expect(filesWith(phone.folder, display.title)).toEqual([]);
});

it("stays signed in with all data when the user record can't be removed", async () => {
  const { phone, server, signIn, authInfoActions, ...app } = await openApp();
  const { user_id } = await signIn();
  const { repository } = app.voiceHistoryService;
  await app.voiceHistoryService.addHistory({ user_id, refined_text: "Mine." });
  const { webSocketService } = app.voiceRecorderService;
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  // A sign-out before the response would also delete the history.
  server.control.addRule({ path: "/user/delete_account", ...REFUSAL });
  phone.responseDelays = () => [MINUTE];
  const closing = app.trackAccountDeletion(() => app.deleteAccount(""));
  await expect.poll(() => server.control.next("/user/delete_account")).toBeNull();
  await phone.allResponded();
  phone.responseDelays = () => [0];

  pages.navigationRef.navigate("Logout");
  phone.failFor(MINUTE, "StorageModule.remove");
  await expect(soon(phone, authInfoActions.logout())).rejects.toThrow("StorageModule.remove");
  expect(app.useUserInfoState.getState().auth?.user_id).toBe(user_id);
  expect(pages.navigationRef.names.at(-1)).toBe("Logout");
  await expect.poll(() => webSocketService.isConnected()).toBe(true);
  vi.advanceTimersByTime(MINUTE);
  await closing;
  await app.finishScheduledDeletion();
  expect(await repository.getAll()).toHaveLength(1);

  await soon(phone, authInfoActions.logout());
  expect(await app.sharedStorageService.getItem("userInfo")).toBeNull();
  expect(webSocketService.isConnected()).toBe(false);
  expect(await repository.getAll()).toHaveLength(1);
});

it("closes the microphone although the recorder fails to end at first", async () => {
  const { phone, signIn, voiceRecorderService } = await openApp();
  await signIn();
  await voiceRecorderService.startRecording();
  expect(phone.isRecording).toBe(true);
  let asked = 0;
  phone.trouble = (step) => ({
    fails: step === "QVAudioRecorderModule.stopRecording" && ++asked === 1,
  });
  await voiceRecorderService.stopService();
  expect(phone.isRecording).toBe(false);
});

it("closes both apps' voice connections at a sign-out, whatever they still read", async () => {
  const { phone, signIn, authInfoActions, voiceRecorderService } = await openApp();
  await signIn();
  const keyboard = await phone.run("keyboard", async () => ({
    ...(await import("../../../keyboard/startup/resetOnAuthChange")),
    ...(await import("../../../../services/account/userInfoState")),
    ...(await import("../../../../services/voice/voiceRecorderService")),
  }));
  keyboard.resetOnAuthChange();
  await keyboard.userInfoActions.getUserInfo();
  keyboard.voiceRecorderService.initialize();
  const sockets = [voiceRecorderService, keyboard.voiceRecorderService].map(
    ({ webSocketService }) => webSocketService,
  );
  await expect.poll(() => sockets[1]?.isConnected()).toBe(true);

  // The storage is slow when the main app looks who is in, and then answers once in six times.
  let hasLeft = false;
  let reads = 0;
  phone.trouble = (step) => {
    if (step !== "StorageModule.get") return {};
    return hasLeft ? { fails: reads++ % 6 < 5 } : { delay: 200 };
  };
  phone.onStep = (_, step, args) => {
    if (step === "StorageModule.remove" && args[1] === "userInfo") hasLeft = true;
  };
  voiceRecorderService.initialize();
  await authInfoActions.logout();
  await expect.poll(() => keyboard.useUserInfoState.getState()).toEqual({});
  // What was begun before comes to its end.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(sockets.map((socket) => socket.isConnected())).toEqual([false, false]);
});

const FINISHED = { onboarding: { android: { completed: true } } };

it("knows who has finished before, though the phone's clock is wrong", async () => {
  const { server, authInfoActions, appSettingService } = await openApp();
  server.control.shift = 5 * MINUTE;
  await authInfoActions.loginWithEmail();
  await authInfoActions.loginWithAuthInfo({
    ...server.signIn({ email: "ada@example.com", user: FINISHED }),
  });
  expect(await appSettingService.getAppSettings()).toMatchObject({ hasFinishOnboarding: true });
  const asked = server.control.log().filter(({ path }) => path === "/user/get_user_info");
  expect(asked.map(({ status }) => status)).toEqual([418, 200]);
});

it("decides where people go once it knows what they have learnt", async () => {
  const { phone, server, authInfoActions, ...app } = await openApp();
  await authInfoActions.loginWithEmail();
  phone.responseDelays = () => [200];
  const link = server.signIn({ email: "ada@example.com", user: FINISHED });
  const signingIn = authInfoActions.loginWithAuthInfo({ ...link });
  await expect.poll(() => app.userInfoService.isLogin()).toBe(true);
  // As when they have looked at another app meanwhile.
  let route: string | undefined;
  await app.routeQueue.run(async () => {
    route = (await app.checkPermissionAndOnboarding()).route;
  });
  expect(route).toBe("Main");
  await signingIn;
});

it.each([
  ["passes over the exercises", true],
  ["keeps what was done meanwhile", false],
])("a silent server lets people in, and once it answers it %s", async (_, hasFinished) => {
  const { phone, server, authInfoActions, appSettingService, localStorageService, resumeSignIn } =
    await openApp();
  // The one before them has finished, and agreed.
  await appSettingService.updateAppSettings({
    hasAllowPrivate: true,
    completedOnboardingStep: 9,
    hasFinishOnboarding: true,
    shouldShowUpgradeIntro: true,
  });
  await authInfoActions.loginWithEmail();
  phone.responseDelays = () => [];
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const user = hasFinished ? FINISHED : {};
  const link = server.signIn({ email: "grace@example.com", user });
  const withinTenSeconds = <Result>(work: Promise<Result>) => soon(phone, work);
  await withinTenSeconds(authInfoActions.loginWithAuthInfo({ ...link }));
  expect(pages.navigationRef.names).toEqual(["Init"]);
  expect(await appSettingService.getAppSettings()).toMatchObject({
    hasAllowPrivate: false,
    hasFinishOnboarding: false,
    shouldShowUpgradeIntro: false,
  });

  const meanwhile = { hasAllowPrivate: true, completedOnboardingStep: 3 };
  await appSettingService.updateAppSettings(meanwhile);
  expect(await withinTenSeconds(resumeSignIn())).toBe(false);
  phone.responseDelays = () => [0];
  // The requests from before have had their time.
  vi.advanceTimersByTime(30_000);
  expect(await withinTenSeconds(resumeSignIn())).toBe(hasFinished);
  expect(await appSettingService.getAppSettings()).toMatchObject(
    hasFinished ? { hasFinishOnboarding: true } : meanwhile,
  );
  expect(await localStorageService.getItem("sign-in-unfinished")).toBeNull();
});

/** Somebody else's id, which may be known, beside one's own way in. */
async function forgeLink(app: Awaited<ReturnType<typeof openApp>>, user_id: string) {
  await app.authInfoActions.loginWithEmail();
  return { ...app.server.signIn({ email: "eve@example.com" }), user_id };
}

it.each<[string, Partial<Rule>, Partial<{ online: boolean }>]>([
  ["answers", {}, {}],
  ["names them", { status: 200, body: { status: "OK", data: { user_id: "eve" } } }, {}],
  ["is silent", { delay: 60_000 }, {}],
  ["is out of reach", {}, { online: false }],
])("a forged link opens nobody's history when the server %s", async (_, rule, settings) => {
  const app = await openApp();
  const { phone, server, signIn, authInfoActions, userInfoService, voiceHistoryService } = app;
  const ada = await signIn();
  await voiceHistoryService.addHistory({ user_id: ada.user_id, refined_text: "Mine." });
  await authInfoActions.logout();
  // Hers stays, whoever was in since.
  await signIn("grace@example.com");
  await authInfoActions.logout();

  const link = await forgeLink(app, ada.user_id);
  const told = vi.spyOn(app.GlobalToast, "error");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  server.control.addRule({ path: "/user/get_user_info", ...rule });
  phone.settings.change(settings);
  let seen = 0;
  phone.onStep = (_app, step, args) => {
    if (step === "StorageModule.set" && "userInfo" in (args[1] as object)) seen++;
  };
  const signingIn = authInfoActions.loginWithAuthInfo(link);
  for (let passed = 0; passed < 31_000; passed += 100) {
    await new Promise((resolve) => setImmediate(resolve));
    vi.advanceTimersByTime(100);
  }
  await signingIn;
  expect([seen, await userInfoService.isLogin()]).toEqual([0, false]);
  expect(told).toHaveBeenCalledOnce();
  expect(await voiceHistoryService.repository.getAll()).toHaveLength(1);
});

it("lets somebody back in whose server takes its time", async () => {
  const { phone, signIn, authInfoActions, userInfoService } = await openApp();
  await signIn();
  await authInfoActions.logout();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  phone.responseDelays = () => [9_000];
  await soon(phone, signIn());
  expect(await userInfoService.isLogin()).toBe(true);
});

it("passes over the exercises when the server responds just after the timeout", async () => {
  const { phone, server, authInfoActions, appSettingService, useUserInfoState } = await openApp();
  await authInfoActions.loginWithEmail();
  const link = server.signIn({ email: "grace@example.com", user: FINISHED });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  phone.responseDelays = () => [useUserInfoState.getState().auth ? 0 : 8_100];
  await soon(phone, authInfoActions.loginWithAuthInfo({ ...link }));
  await soon(phone, new Promise((resolve) => setTimeout(resolve, 1000)));
  expect(await appSettingService.getAppSettings()).toMatchObject({ hasFinishOnboarding: true });
});

it("whom no server has heard of leaves nothing under the name in their link", async () => {
  const app = await openApp();
  const { phone, server, authInfoActions, userInfoService, voiceHistoryService } = app;
  const link = await forgeLink(app, "ada");
  phone.settings.change({ online: false });
  await authInfoActions.loginWithAuthInfo(link);
  expect(await userInfoService.isLogin()).toBe(true);
  await voiceHistoryService.addHistory({ user_id: "ada", refined_text: "Eve's." });
  // No answer says nothing of them.
  await app.resumeSignIn();

  phone.settings.change({ online: true });
  await app.resumeSignIn();
  expect(server.control.log().at(-1)).toMatchObject({ status: 403, signature: "wrong" });
  expect(await userInfoService.isLogin()).toBe(false);
  expect(await voiceHistoryService.repository.getAll()).toEqual([]);
});

it("signs out only once the storage says whether the user's data has to go", async () => {
  const app = await openApp();
  const { phone, authInfoActions, voiceHistoryService } = app;
  const link = await forgeLink(app, "ada");
  phone.settings.change({ online: false });
  await authInfoActions.loginWithAuthInfo(link);
  await voiceHistoryService.addHistory({ user_id: "ada", refined_text: "Eve's." });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  // The storage can't be read just before the record would be removed.
  phone.onStep = (_app, step, args) => {
    if (step === "StorageModule.remove" && args[1] === "voiceRecorderState") {
      phone.failFor(2500, "StorageModule.get");
    }
  };
  await soon(
    phone,
    authInfoActions.logout().catch(() => {}),
  );
  vi.advanceTimersByTime(MINUTE);
  phone.onStep = () => {};
  await soon(phone, authInfoActions.logout());
  expect(await app.userInfoService.isLogin()).toBe(false);
  expect(await voiceHistoryService.repository.getAll()).toEqual([]);
});

it.each([
  ["forged", "eve@example.com", false],
  ["true", "eve@morvex.local", true],
])(
  "a link with a %s staff address opens the debug page only once the server confirms it",
  async (_, email, isStaff) => {
    const { phone, server, authInfoActions, userInfoService, seesDebugPage, resumeSignIn } =
      await openApp();
    await authInfoActions.loginWithEmail();
    phone.settings.change({ online: false });
    const link = { ...server.signIn({ email }), email: "eve@morvex.local" };
    await authInfoActions.loginWithAuthInfo(link);
    expect(await userInfoService.isLogin()).toBe(true);
    expect(await seesDebugPage()).toBe(false);
    phone.settings.change({ online: true });
    await resumeSignIn();
    expect(await seesDebugPage()).toBe(isStaff);
  },
);

it("lets the next one in while the server is still asked about the last one", async () => {
  const { server, signIn, userInfoService, localStorageService, ...app } = await openApp();
  const { user_id } = await signIn();
  await localStorageService.setItem("sign-in-unfinished", user_id);
  server.control.addRule({ path: "/user/get_user_info", delay: 60_000 });
  const resuming = app.resumeSignIn();
  await expect.poll(() => server.control.next("/user/get_user_info")).toBeNull();
  await app.authInfoActions.logout();
  await signIn("grace@example.com");
  expect(await userInfoService.getUserInfo()).toMatchObject({ email: "grace@example.com" });
  await resuming;
});

it("takes a link that comes just as the app is back in front", async () => {
  const { server, authInfoActions, userInfoService, resumeAndReroute } = await openApp();
  await authInfoActions.loginWithEmail();
  const back = resumeAndReroute();
  await authInfoActions.loginWithAuthInfo({ ...server.signIn({ email: "ada@example.com" }) });
  expect(await userInfoService.isLogin()).toBe(true);
  await back;
});

const REFUSAL = { status: 403, body: { status: "ERROR", message: "No." } };

it("nobody is signed out by a refusal that does not speak of them", async () => {
  const { server, signIn, userInfoService, localStorageService, ...app } = await openApp();
  // A hotel's page stands in between, and then the phone fails to sign.
  server.control.addRule({ path: "/user/get_user_info", status: 403, type: "text/html", body: "" });
  const timing = vi.spyOn(app.securityService, "getAPIFetchTimestamp");
  timing.mockImplementation(async () => {
    if (!server.control.next("/user/get_user_info")) throw new Error("The storage fails.");
    return Date.now();
  });
  await signIn();
  expect(await userInfoService.isLogin()).toBe(true);
  timing.mockRestore();
  await app.resumeSignIn();

  // The server has said who they are: what it refuses from now on is something else.
  await localStorageService.setItem("sign-in-unfinished", true);
  server.control.addRule({ path: "*", times: 0, ...REFUSAL });
  await app.resumeSignIn();
  await app.userInfoActions.refreshUserInfo();
  expect(await userInfoService.isLogin()).toBe(true);
});

/** By a clock that stands still while the server has something to answer. */
async function soon<Result>(phone: FaultyPhone, work: Promise<Result>): Promise<Result> {
  let isDone = false;
  const end = () => {
    isDone = true;
  };
  work.then(end, end);
  for (let passed = 0; !isDone; passed += 10) {
    if (passed > 10_000) throw new Error("This takes too long.");
    for (let turns = 0; turns < 4; turns++) await new Promise((resolve) => setImmediate(resolve));
    await phone.allResponded();
    vi.advanceTimersByTime(10);
  }
  return work;
}

it("goes on with a sign-in that the end of the app has cut off", async () => {
  const { phone, server } = await signedInPhone();
  const user = { onboarding: { android: { completed: true } } };
  const { link: _, ...auth } = server.signIn({ email: "grace@example.com", user });
  const store = (name: string, values: object) =>
    phone.own.call("StorageModule", "set", [name, values]);
  await store("shared", { userInfo: { auth, user_id: auth.user_id } });
  await store("local", { "sign-in-unfinished": true });
  phone.show("main");
  const { resumeSignIn, appSettingService } = await phone.run("main", async () => ({
    ...(await import("./signIn")),
    ...(await import("../../../../foundation/settings/appSettingService")),
  }));
  await resumeSignIn();
  expect(await appSettingService.getAppSettings()).toMatchObject({ hasFinishOnboarding: true });
  const left = await phone.own.call("StorageModule", "get", ["local", ["sign-in-unfinished"]]);
  expect(left).toEqual({ "sign-in-unfinished": null });
});

it("deletes the data of two users who were scheduled at the same time", async () => {
  const { addScheduledDeletion, deleteScheduledData, voiceHistoryService } = await openApp();
  const users = ["ada", "grace"];
  // Reads the stored schedule.
  await deleteScheduledData();
  for (const user_id of users) await voiceHistoryService.addHistory({ user_id });
  await Promise.all(users.map(addScheduledDeletion));
  await deleteScheduledData();
  expect(await voiceHistoryService.repository.getAll()).toEqual([]);
});

it.each([
  ["is closed", false],
  ["is closed that an older version signed in", true],
])("leaves no text and no shared recording when an account %s", async (_, isOld) => {
  const { phone, signIn, deleteAccountData, sharedStorageService, FileSystemModule, ...app } =
    await openApp();
  const { user_id } = await signIn();
  if (isOld) await app.localStorageService.removeItem("last-user-id");
  const typed = { textBeforeCursor: "Dear Grace," };
  await sharedStorageService.set({
    keyboardInputContext: typed,
    keyboardSuggestInfo: { caches: [{ key: "dea", candidates: [], cachedAt: 1 }] },
  });
  const { temporary } = FileSystemModule.getConstants();
  await FileSystemModule.write(`${temporary}/Talvoran-audio-2026-12-17-093005.ogg`, "sound");
  await deleteAccountData(user_id);
  const left = await sharedStorageService.get(["keyboardInputContext", "keyboardSuggestInfo"]);
  expect(left).toEqual({ keyboardInputContext: null, keyboardSuggestInfo: null });
  expect(readdirSync(join(phone.folder, "temporary"))).toEqual([]);
});
