// @vitest-environment jsdom

import { readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, it, onTestFinished, vi } from "vitest";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { findFilesContaining } from "../../../../../phone/testing/findFilesContaining";
import { openSignedInPhone } from "../../../../../phone/testing/openSignedInPhone";
import { renderHook } from "../../../../../phone/testing/renderHook";
import type { ResponseRule } from "../../../../../server/ServerControl";
import { startTalvoranServer } from "../../../../../server/startTalvoranServer";
import type { FakeNavigationRef } from "../testing/FakeNavigationRef";

const mocks = vi.hoisted(() => ({ navigationRef: {} as FakeNavigationRef }));
vi.mock("../navigation/navigationRef", () => mocks);

const load = async () => ({
  ...(await import("./authInfo")),
  ...(await import("./signIn")),
  ...(await import("./getWebpageHost")),
  ...(await import("./accountDeletion")),
  ...(await import("./scheduledDeletions")),
  ...(await import("../routing/checkPermissionAndOnboarding")),
  ...(await import("../routing/routeQueue")),
  ...(await import("../testing/FakeNavigationRef")),
  ...(await import("../../screens/debug/checkDebugAccess")),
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

const MINUTE_MS = 60_000;

async function openApp() {
  const server = await startTalvoranServer();
  onTestFinished(() => server.close());
  const phone = new FaultyPhone();
  phone.showApp("main");
  const app = await phone.loadInApp("main", load);
  mocks.navigationRef = new app.FakeNavigationRef();
  mocks.navigationRef.navigate("Login");
  await app.setTalvoranAPIHost(server.url);
  const signIn = async (email = "ada@example.com") => {
    await app.authInfoActions.loginWithEmail();
    const link = server.signIn({ email });
    await app.authInfoActions.loginWithAuthInfo({ ...link });
    return link;
  };
  return { ...app, phone, server, signIn };
}

it("opens the website's sign-in page for the chosen provider, in the app's language", async () => {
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
])("for the API server %s, opens the sign-in page on %s", async (apiHost, website) => {
  const { setTalvoranAPIHost, getWebpageHost } = await openApp();
  await setTalvoranAPIHost(apiHost);
  expect(await getWebpageHost()).toBe(website);
});

it.each([
  ["accepts a sign-in link that the user has just requested", 0, {}, true],
  ["accepts a sign-in link 59 minutes after the request", 59 * MINUTE_MS, {}, true],
  ["rejects a sign-in link 61 minutes after the request", 61 * MINUTE_MS, {}, false],
  ["accepts a sign-in link after the clock was set back by a day", -24 * 60 * MINUTE_MS, {}, true],
  ["rejects a sign-in link that the user hasn't requested", null, {}, false],
  ["rejects a sign-in link without a user ID", 0, { user_id: "" }, false],
  ["rejects a sign-in link without an e-mail address", 0, { email: "" }, false],
  ["rejects a sign-in link without an access token", 0, { access_token: undefined }, false],
  ["rejects a sign-in link without a refresh token", 0, { refresh_token: "" }, false],
])("%s", async (_, attemptAgeMs, changes, canSignIn) => {
  const { server, authInfoActions, userInfoService, localStorageService } = await openApp();
  if (attemptAgeMs !== null)
    await localStorageService.setItem("sign-in-requested-at", Date.now() - attemptAgeMs);
  const link = { ...server.signIn({ email: "ada@example.com" }), ...changes };
  await authInfoActions.loginWithAuthInfo(link);
  expect(await userInfoService.isLogin()).toBe(canSignIn);
  expect(mocks.navigationRef.routeNames).toEqual(canSignIn ? ["Init"] : ["Init", "Login"]);

  if (!canSignIn) return;
  // A second link is rejected, because pressing a sign-in button allows only one sign-in.
  await userInfoService.clearUserInfo();
  await authInfoActions.loginWithAuthInfo({ ...server.signIn({ email: "eve@example.com" }) });
  expect(await userInfoService.isLogin()).toBe(false);
});

it("signing out clears the keyboard's copy of the user record, even if notifying the keyboard fails at first", async () => {
  const { phone, signIn, authInfoActions } = await openApp();
  const { clearUserDataOnAuthChange, useUserInfoState } = await phone.loadInApp(
    "keyboard",
    async () => ({
      ...(await import("../../../keyboard/startup/clearUserDataOnAuthChange")),
      ...(await import("../../../../services/account/userInfoState")),
    }),
  );
  clearUserDataOnAuthChange();
  await signIn();
  await expect.poll(() => useUserInfoState.getState().email).toBe("ada@example.com");
  let postCount = 0;
  phone.getFault = (callName) => ({
    shouldFail: callName === "NotificationBusModule.post" && ++postCount <= 5,
  });
  await authInfoActions.logout();
  await expect.poll(() => useUserInfoState.getState()).toEqual({});
});

it.each<[string, string, number?]>([
  ["", "nothing"],
  ["QVAudioRecorderModule.stopService", "the recorder"],
  ["NetworkModule.close", "the voice connection"],
  ["NotificationBusModule.post", "the event bus between the apps"],
  ["DatabaseModule.select", "the history"],
  ["InAppBrowserModule.close", "the in-app browser"],
  ["StorageModule", "the storage for one second", 1000],
])(
  'signing out succeeds even if native calls fail (failing call: "%s", affected: %s)',
  async (failingCall, _, durationMs = MINUTE_MS) => {
    const { phone, signIn, authInfoActions, ...app } = await openApp();
    await signIn();
    await app.userUsageActions.refreshUserUsage();
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    onTestFinished(() => void vi.useRealTimers());
    if (failingCall) phone.failCallsFor(durationMs, failingCall);
    mocks.navigationRef.navigate("Main");
    await runPhoneUntil(phone, Promise.all([1, 2, 3].map(() => authInfoActions.logout())));
    vi.advanceTimersByTime(MINUTE_MS);
    expect(await app.sharedStorageService.getItem("userInfo")).toBeNull();
    expect(app.useUserInfoState.getState()).toEqual({});
    expect(mocks.navigationRef.routeNames).toEqual(["Init"]);
    expect(app.voiceRecorderService.webSocketService.isConnected()).toBe(false);
  },
);

it("signing out deletes exported history files and the server's message to the user", async () => {
  const { phone, signIn, authInfoActions, ...app } = await openApp();
  const keyboard = await phone.loadInApp("keyboard", async () => ({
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
  expect(findFilesContaining(phone.folder, "Dear Nora")).toContain(copy);
  await authInfoActions.logout();
  expect(findFilesContaining(phone.folder, "Dear Nora")).not.toContain(copy);
  await expect.poll(() => keyboard.useImportantNotificationState.getState()).toBeNull();
  expect(findFilesContaining(phone.folder, display.title)).toEqual([]);
});

it("signing out fails without data loss if the stored user record can't be deleted", async () => {
  const { phone, server, signIn, authInfoActions, ...app } = await openApp();
  const { user_id } = await signIn();
  const { repository } = app.voiceHistoryService;
  await app.voiceHistoryService.addHistory({ user_id, refined_text: "Mine." });
  const { webSocketService } = app.voiceRecorderService;
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  // Keep an account deletion in flight. A successful sign-out would now delete the history, too.
  server.control.addRule({ path: "/user/delete_account", ...FORBIDDEN });
  phone.getResponseDelays = () => [MINUTE_MS];
  const deletion = app.requestAccountDeletion(() => app.deleteAccount(""));
  await expect.poll(() => server.control.peekRule("/user/delete_account")).toBeNull();
  await phone.waitForAllResponses();
  phone.getResponseDelays = () => [0];

  mocks.navigationRef.navigate("Logout");
  phone.failCallsFor(MINUTE_MS, "StorageModule.remove");
  await expect(runPhoneUntil(phone, authInfoActions.logout())).rejects.toThrow(
    "StorageModule.remove",
  );
  expect(app.useUserInfoState.getState().auth?.user_id).toBe(user_id);
  expect(mocks.navigationRef.routeNames.at(-1)).toBe("Logout");
  await expect.poll(() => webSocketService.isConnected()).toBe(true);
  vi.advanceTimersByTime(MINUTE_MS);
  await deletion;
  await app.finishScheduledDeletion();
  expect(await repository.getAll()).toHaveLength(1);

  await runPhoneUntil(phone, authInfoActions.logout());
  expect(await app.sharedStorageService.getItem("userInfo")).toBeNull();
  expect(webSocketService.isConnected()).toBe(false);
  expect(await repository.getAll()).toHaveLength(1);
});

it("signing out deletes the local data even if the user requests the account deletion while their user record is being removed", async () => {
  const { server, signIn, authInfoActions, userInfoService, ...app } = await openApp();
  const { user_id } = await signIn();
  const { repository } = app.voiceHistoryService;
  await repository.create({ user_id, refined_text: "Mine." });
  server.control.addRule({ path: "/user/delete_account", delay: 500, drop: true });
  const clearUserInfo = userInfoService.clearUserInfo.bind(userInfoService);
  let deletion: Promise<unknown> | undefined;
  vi.spyOn(userInfoService, "clearUserInfo").mockImplementationOnce(async () => {
    deletion = app.requestAccountDeletion(() => app.deleteAccount(""));
    await expect.poll(() => server.control.peekRule("/user/delete_account")).toBeNull();
    await clearUserInfo();
  });
  await authInfoActions.logout();
  await deletion;
  expect(await repository.getAll()).toEqual([]);
});

it("releases the microphone even if the first attempt to stop the recorder fails", async () => {
  const { phone, signIn, voiceRecorderService } = await openApp();
  await signIn();
  await voiceRecorderService.startRecording();
  expect(phone.isRecording).toBe(true);
  let stopCount = 0;
  phone.getFault = (callName) => ({
    shouldFail: callName === "QVAudioRecorderModule.stopRecording" && ++stopCount === 1,
  });
  await voiceRecorderService.stopService();
  expect(phone.isRecording).toBe(false);
});

it("signing out closes the main app's and the keyboard's WebSocket connections, even if the storage fails", async () => {
  const { phone, signIn, authInfoActions, voiceRecorderService } = await openApp();
  await signIn();
  const keyboard = await phone.loadInApp("keyboard", async () => ({
    ...(await import("../../../keyboard/startup/clearUserDataOnAuthChange")),
    ...(await import("../../../../services/account/userInfoState")),
    ...(await import("../../../../services/voice/voiceRecorderService")),
  }));
  keyboard.clearUserDataOnAuthChange();
  await keyboard.userInfoActions.getUserInfo();
  keyboard.voiceRecorderService.initialize();
  const webSockets = [voiceRecorderService, keyboard.voiceRecorderService].map(
    ({ webSocketService }) => webSocketService,
  );
  await expect.poll(() => webSockets[1]?.isConnected()).toBe(true);

  // Storage reads are slow until the user record is deleted. After that, five out of six reads
  // fail.
  let hasSignedOut = false;
  let readCount = 0;
  phone.getFault = (callName) => {
    if (callName !== "StorageModule.get") return {};
    return hasSignedOut ? { shouldFail: readCount++ % 6 < 5 } : { delayMs: 200 };
  };
  phone.onCallCompleted = (_, callName, args) => {
    if (callName === "StorageModule.remove" && args[1] === "userInfo") hasSignedOut = true;
  };
  voiceRecorderService.initialize();
  await authInfoActions.logout();
  await expect.poll(() => keyboard.useUserInfoState.getState()).toEqual({});
  // Wait for operations that started before the sign-out.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(webSockets.map((socket) => socket.isConnected())).toEqual([false, false]);
});

const ONBOARDED_USER = { onboarding: { android: { completed: true } } };

it("skips the onboarding for a returning user even if the device's clock is wrong", async () => {
  const { server, authInfoActions, appSettingService } = await openApp();
  server.control.clockOffsetMs = 5 * MINUTE_MS;
  await authInfoActions.loginWithEmail();
  await authInfoActions.loginWithAuthInfo({
    ...server.signIn({ email: "ada@example.com", user: ONBOARDED_USER }),
  });
  expect(await appSettingService.getAppSettings()).toMatchObject({ hasFinishOnboarding: true });
  const requests = server.control.getLog().filter(({ path }) => path === "/user/get_user_info");
  expect(requests.map(({ status }) => status)).toEqual([418, 200]);
});

it("waits for the user's onboarding state before choosing the first screen after a sign-in", async () => {
  const { phone, server, authInfoActions, ...app } = await openApp();
  await authInfoActions.loginWithEmail();
  phone.getResponseDelays = () => [200];
  const link = server.signIn({ email: "ada@example.com", user: ONBOARDED_USER });
  const signInPromise = authInfoActions.loginWithAuthInfo({ ...link });
  await expect.poll(() => app.userInfoService.isLogin()).toBe(true);
  // Choose the next screen, as the app does when it returns to the foreground during the sign-in.
  let route: string | undefined;
  await app.routeQueue.run(async () => {
    route = (await app.checkPermissionAndOnboarding()).route;
  });
  expect(route).toBe("Main");
  await signInPromise;
});

it.each([
  ["skips the onboarding exercises for a returning user", true],
  ["keeps the onboarding progress of a new user", false],
])("%s when the server responds only after the sign-in", async (_, hasCompletedOnboarding) => {
  const { phone, server, authInfoActions, appSettingService, localStorageService, resumeSignIn } =
    await openApp();
  // These settings belong to the previous user, who has completed the onboarding and accepted the
  // privacy notice.
  await appSettingService.updateAppSettings({
    hasAllowPrivate: true,
    completedOnboardingStep: 9,
    hasFinishOnboarding: true,
    shouldShowUpgradeIntro: true,
  });
  await authInfoActions.loginWithEmail();
  phone.getResponseDelays = () => [];
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  const user = hasCompletedOnboarding ? ONBOARDED_USER : {};
  const link = server.signIn({ email: "grace@example.com", user });
  const withinTenSeconds = <Result>(promise: Promise<Result>) => runPhoneUntil(phone, promise);
  await withinTenSeconds(authInfoActions.loginWithAuthInfo({ ...link }));
  expect(mocks.navigationRef.routeNames).toEqual(["Init"]);
  expect(await appSettingService.getAppSettings()).toMatchObject({
    hasAllowPrivate: false,
    hasFinishOnboarding: false,
    shouldShowUpgradeIntro: false,
  });

  const newProgress = { hasAllowPrivate: true, completedOnboardingStep: 3 };
  await appSettingService.updateAppSettings(newProgress);
  expect(await withinTenSeconds(resumeSignIn())).toBe(false);
  phone.getResponseDelays = () => [0];
  // Let the earlier requests time out.
  vi.advanceTimersByTime(30_000);
  expect(await withinTenSeconds(resumeSignIn())).toBe(hasCompletedOnboarding);
  expect(await appSettingService.getAppSettings()).toMatchObject(
    hasCompletedOnboarding ? { hasFinishOnboarding: true } : newProgress,
  );
  expect(await localStorageService.getItem("sign-in-unfinished")).toBeNull();
});

/**
 * Returns an attacker's own tokens combined with another user's ID, as in a forged sign-in link.
 */
async function createForgedAuth(app: Awaited<ReturnType<typeof openApp>>, user_id: string) {
  await app.authInfoActions.loginWithEmail();
  return { ...app.server.signIn({ email: "eve@example.com" }), user_id };
}

it.each<[string, Partial<ResponseRule>, Partial<{ online: boolean }>]>([
  ["rejects the credentials", {}, {}],
  [
    "returns another user ID",
    { status: 200, body: { status: "OK", data: { user_id: "eve" } } },
    {},
  ],
  ["doesn't respond", { delay: 60_000 }, {}],
  ["is unreachable", {}, { online: false }],
])(
  "a forged sign-in link doesn't give access to another user's history when the server %s",
  async (_, rule, settings) => {
    const app = await openApp();
    const { phone, server, signIn, authInfoActions, userInfoService, voiceHistoryService } = app;
    const adaAuth = await signIn();
    await voiceHistoryService.addHistory({ user_id: adaAuth.user_id, refined_text: "Mine." });
    await authInfoActions.logout();
    // Another user signs in and out. Ada's history must stay on the device.
    await signIn("grace@example.com");
    await authInfoActions.logout();

    const forgedAuth = await createForgedAuth(app, adaAuth.user_id);
    const errorToast = vi.spyOn(app.GlobalToast, "error");
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    onTestFinished(() => void vi.useRealTimers());
    server.control.addRule({ path: "/user/get_user_info", ...rule });
    phone.settings.update(settings);
    let userInfoWrites = 0;
    phone.onCallCompleted = (_app, callName, args) => {
      if (callName === "StorageModule.set" && "userInfo" in (args[1] as object)) userInfoWrites++;
    };
    const signInPromise = authInfoActions.loginWithAuthInfo(forgedAuth);
    for (let elapsedMs = 0; elapsedMs < 31_000; elapsedMs += 100) {
      await new Promise((resolve) => setImmediate(resolve));
      vi.advanceTimersByTime(100);
    }
    await signInPromise;
    expect([userInfoWrites, await userInfoService.isLogin()]).toEqual([0, false]);
    expect(errorToast).toHaveBeenCalledOnce();
    expect(await voiceHistoryService.repository.getAll()).toHaveLength(1);
  },
);

const GET_USER_INFO_FAILURE = { path: "/user/get_user_info", status: 503, times: 5 };

it.each<[string, (app: Awaited<ReturnType<typeof openApp>>) => unknown]>([
  ["takes nine seconds to respond", ({ phone }) => (phone.getResponseDelays = () => [9_000])],
  [
    "fails for the first five requests",
    ({ server }) => server.control.addRule(GET_USER_INFO_FAILURE),
  ],
])("signs a returning user in even if the server %s", async (_, delayResponse) => {
  const app = await openApp();
  const { phone, signIn, authInfoActions, userInfoService } = app;
  await signIn();
  await authInfoActions.logout();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  delayResponse(app);
  await runPhoneUntil(phone, signIn());
  expect(await userInfoService.isLogin()).toBe(true);
});

it("skips the onboarding exercises for a returning user even if the server responds just after the timeout", async () => {
  const { phone, server, authInfoActions, appSettingService, useUserInfoState } = await openApp();
  await authInfoActions.loginWithEmail();
  const link = server.signIn({ email: "grace@example.com", user: ONBOARDED_USER });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  phone.getResponseDelays = () => [useUserInfoState.getState().auth ? 0 : 8_100];
  await runPhoneUntil(phone, authInfoActions.loginWithAuthInfo({ ...link }));
  await runPhoneUntil(phone, new Promise((resolve) => setTimeout(resolve, 1000)));
  expect(await appSettingService.getAppSettings()).toMatchObject({ hasFinishOnboarding: true });
});

it("deletes the dictations made after an offline sign-in if the server later rejects the sign-in link", async () => {
  const app = await openApp();
  const { phone, server, authInfoActions, userInfoService, voiceHistoryService } = app;
  const forgedAuth = await createForgedAuth(app, "ada");
  phone.settings.update({ online: false });
  await authInfoActions.loginWithAuthInfo(forgedAuth);
  expect(await userInfoService.isLogin()).toBe(true);
  await voiceHistoryService.addHistory({ user_id: "ada", refined_text: "Eve's." });
  // The device is still offline, so the server can't reject the credentials yet. The user stays
  // signed in.
  await app.resumeSignIn();

  phone.settings.update({ online: true });
  await app.resumeSignIn();
  expect(server.control.getLog().at(-1)).toMatchObject({ status: 403, signature: "wrong" });
  expect(await userInfoService.isLogin()).toBe(false);
  expect(await voiceHistoryService.repository.getAll()).toEqual([]);
});

it("signing out deletes the local data of a user whose credentials the server hasn't verified yet", async () => {
  const app = await openApp();
  const { phone, authInfoActions, voiceHistoryService } = app;
  const link = await createForgedAuth(app, "ada");
  phone.settings.update({ online: false });
  await authInfoActions.loginWithAuthInfo(link);
  await voiceHistoryService.addHistory({ user_id: "ada", refined_text: "Eve's." });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  // Make storage reads fail just before the sign-out deletes the user record.
  phone.onCallCompleted = (_app, step, args) => {
    if (step === "StorageModule.remove" && args[1] === "voiceRecorderState") {
      phone.failCallsFor(2500, "StorageModule.get");
    }
  };
  await runPhoneUntil(
    phone,
    authInfoActions.logout().catch(() => {}),
  );
  vi.advanceTimersByTime(MINUTE_MS);
  phone.onCallCompleted = () => {};
  await runPhoneUntil(phone, authInfoActions.logout());
  expect(await app.userInfoService.isLogin()).toBe(false);
  expect(await voiceHistoryService.repository.getAll()).toEqual([]);
});

it.each([
  ["forged", "eve@example.com", false],
  ["genuine", "eve@morvex.local", true],
])(
  "a sign-in link with a %s staff address gives no access to the Debug screen until the server confirms it",
  async (_, email, isStaff) => {
    const { phone, server, authInfoActions, userInfoService, checkDebugAccess, resumeSignIn } =
      await openApp();
    await authInfoActions.loginWithEmail();
    phone.settings.update({ online: false });
    const link = { ...server.signIn({ email }), email: "eve@morvex.local" };
    await authInfoActions.loginWithAuthInfo(link);
    expect(await userInfoService.isLogin()).toBe(true);
    expect(await checkDebugAccess()).toBe(false);
    phone.settings.update({ online: true });
    await resumeSignIn();
    expect(await checkDebugAccess()).toBe(isStaff);
  },
);

it("another user can sign in while a request of the previous user is still in flight", async () => {
  const { server, signIn, userInfoService, localStorageService, ...app } = await openApp();
  const { user_id } = await signIn();
  await localStorageService.setItem("sign-in-unfinished", user_id);
  server.control.addRule({ path: "/user/get_user_info", delay: 60_000 });
  const resumePromise = app.resumeSignIn();
  await expect.poll(() => server.control.peekRule("/user/get_user_info")).toBeNull();
  await app.authInfoActions.logout();
  await signIn("grace@example.com");
  expect(await userInfoService.getUserInfo()).toMatchObject({ email: "grace@example.com" });
  await resumePromise;
});

it("accepts a sign-in link that arrives just as the app returns to the foreground", async () => {
  const { server, authInfoActions, userInfoService, resumeSignInAndNavigate } = await openApp();
  await authInfoActions.loginWithEmail();
  const reroutePromise = resumeSignInAndNavigate();
  await authInfoActions.loginWithAuthInfo({ ...server.signIn({ email: "ada@example.com" }) });
  expect(await userInfoService.isLogin()).toBe(true);
  await reroutePromise;
});

const FORBIDDEN = { status: 403, body: { status: "ERROR", message: "No." } };

it.each([401, 403])(
  "an HTTP %i response doesn't sign the user out unless the server has rejected the credentials",
  async (status) => {
    const { server, signIn, userInfoService, localStorageService, ...app } = await openApp();
    // The first response comes from a captive portal instead of the server. The next request is
    // sent without a signature, because the app can't read the timestamp for it.
    server.control.addRule({ path: "/user/get_user_info", status, type: "text/html", body: "" });
    const timestampSpy = vi.spyOn(app.securityService, "getAPIFetchTimestamp");
    timestampSpy.mockImplementation(async () => {
      if (!server.control.peekRule("/user/get_user_info")) throw new Error("The storage fails.");
      return Date.now();
    });
    await signIn();
    expect(await userInfoService.isLogin()).toBe(true);
    timestampSpy.mockRestore();
    await app.resumeSignIn();

    // Once the server has verified the user, a 403 doesn't mean that their credentials are wrong.
    await localStorageService.setItem("sign-in-unfinished", true);
    server.control.addRule({ path: "*", times: 0, ...FORBIDDEN });
    await app.resumeSignIn();
    await app.userInfoActions.refreshUserInfo();
    expect(await userInfoService.isLogin()).toBe(true);
  },
);

/**
 * Advances the fake clock until the promise settles. Pauses the clock while a request is in flight.
 */
async function runPhoneUntil<Result>(
  phone: FaultyPhone,
  promise: Promise<Result>,
): Promise<Result> {
  let isDone = false;
  const markDone = () => {
    isDone = true;
  };
  promise.then(markDone, markDone);
  for (let elapsedMs = 0; !isDone; elapsedMs += 10) {
    if (elapsedMs > 10_000) throw new Error("The promise hasn't settled within 10 seconds.");
    for (let turn = 0; turn < 4; turn++) await new Promise((resolve) => setImmediate(resolve));
    await phone.waitForAllResponses();
    vi.advanceTimersByTime(10);
  }
  return promise;
}

it("resumes a sign-in that was interrupted when the app was killed", async () => {
  const { phone, server } = await openSignedInPhone();
  const user = { onboarding: { android: { completed: true } } };
  const { link: _, ...auth } = server.signIn({ email: "grace@example.com", user });
  const storeValues = (name: string, values: object) =>
    phone.backendModules.call("StorageModule", "set", [name, values]);
  await storeValues("shared", { userInfo: { auth, user_id: auth.user_id } });
  await storeValues("local", { "sign-in-unfinished": true });
  phone.showApp("main");
  const { resumeSignIn, appSettingService } = await phone.loadInApp("main", async () => ({
    ...(await import("./signIn")),
    ...(await import("../../../../foundation/settings/appSettingService")),
  }));
  await resumeSignIn();
  expect(await appSettingService.getAppSettings()).toMatchObject({ hasFinishOnboarding: true });
  const storedFlag = await phone.backendModules.call("StorageModule", "get", [
    "local",
    ["sign-in-unfinished"],
  ]);
  expect(storedFlag).toEqual({ "sign-in-unfinished": null });
});

it("deletes the data of both users if two account deletions are scheduled at the same time", async () => {
  const { addScheduledDeletion, deleteScheduledData, voiceHistoryService } = await openApp();
  const users = ["ada", "grace"];
  // Load the stored list first, so that the simultaneous calls below don't have to wait for it.
  await deleteScheduledData();
  for (const user_id of users) await voiceHistoryService.addHistory({ user_id });
  await Promise.all(users.map(addScheduledDeletion));
  await deleteScheduledData();
  expect(await voiceHistoryService.repository.getAll()).toEqual([]);
});

it.each([
  ["signed in with this app version", false],
  ["signed in with an older app version", true],
])(
  "deleting the account also deletes typed text and copies of shared recordings (%s)",
  async (_, isFromOlderVersion) => {
    const { phone, signIn, deleteAccountData, sharedStorageService, FileSystemModule, ...app } =
      await openApp();
    const { user_id } = await signIn();
    if (isFromOlderVersion) await app.localStorageService.removeItem("last-user-id");
    const inputContext = { textBeforeCursor: "Dear Grace," };
    await sharedStorageService.set({
      keyboardInputContext: inputContext,
      keyboardSuggestInfo: { caches: [{ key: "dea", candidates: [], cachedAt: 1 }] },
    });
    const { temporary } = FileSystemModule.getConstants();
    await FileSystemModule.write(`${temporary}/Talvoran-audio-2026-12-17-093005.ogg`, "sound");
    await deleteAccountData(user_id);
    const remainingTexts = await sharedStorageService.get([
      "keyboardInputContext",
      "keyboardSuggestInfo",
    ]);
    expect(remainingTexts).toEqual({ keyboardInputContext: null, keyboardSuggestInfo: null });
    expect(readdirSync(join(phone.folder, "temporary"))).toEqual([]);
  },
);
