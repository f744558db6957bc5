// @vitest-environment jsdom
import { createElement } from "react";
import { expect, it, vi } from "vitest";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { startTalvoranServer } from "../../../../../server/startTalvoranServer";
import type { FakeNavigationRef } from "../testing/FakeNavigationRef";

const mocks = vi.hoisted(() => ({ navigationRef: {} as FakeNavigationRef }));
vi.mock("../navigation/navigationRef", () => mocks);
vi.mock("../../../../ui/overlays/GlobalActionSheet", () => ({
  GlobalActionSheet: { getState: () => null },
}));

const load = async () => ({
  ...(await import("./useAppRouting")),
  ...(await import("../signIn/authInfo")),
  ...(await import("../signIn/signInAttempt")),
  ...(await import("../startup/startRuntime")),
  ...(await import("../testing/FakeNavigationRef")),
  ...(await import("../../../../foundation/settings/appSettingService")),
  ...(await import("../../../../foundation/storage/localStorageService")),
  ...(await import("../../../../services/account/userInfoService")),
  ...(await import("../../../../ui/overlays/GlobalToast")),
});

/** Sets up a simulated device on which the main app is closed. */
async function setUpClosedApp({ reportsLaunchInfo = true } = {}) {
  const server = await startTalvoranServer();
  const phone = new FaultyPhone();
  const sharedValues = { TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url };
  await phone.backendModules.call("StorageModule", "set", ["shared", sharedValues]);
  phone.getFault = (callName) => ({
    shouldFail: !reportsLaunchInfo && callName === "AppLaunchModule.getLaunchInfo",
  });
  phone.main.close();
  let renderedHook: ReturnType<typeof renderHook> | undefined;
  /** Starts the main app in a new process, as if Android had killed the previous one. */
  const start = async () => {
    const app = await phone.loadInApp("main", load);
    renderedHook?.unmount();
    mocks.navigationRef = new app.FakeNavigationRef();
    renderedHook = renderHook(app.useAppRouting);
    const getCredentials = () => mocks.navigationRef.routes.at(-1)?.params;
    await expect.poll(() => mocks.navigationRef.routeNames.length).toBeGreaterThan(1);
    return { ...app, getCredentials };
  };
  return { phone, server, start, close: () => server.close() };
}

it.each([
  [true, "the missing launch URL"],
  [false, "the used credentials"],
])(
  "ignores the previous user's sign-in link after a restart (launch info available: %s, detected by %s)",
  async (reportsLaunchInfo) => {
    const { phone, server, start, close } = await setUpClosedApp({ reportsLaunchInfo });
    const firstApp = await start();
    await firstApp.authInfoActions.loginWithEmail();
    const { link } = server.signIn({ email: "ada@example.com" });
    phone.main.close();
    phone.openLink(link);
    const secondApp = await start();
    const linkParams = secondApp.getCredentials();
    expect(linkParams).toMatchObject({ email: "ada@example.com" });
    await secondApp.authInfoActions.loginWithAuthInfo(linkParams as object);
    expect(await secondApp.userInfoService.isLogin()).toBe(true);
    await secondApp.authInfoActions.logout();

    await secondApp.authInfoActions.loginWithEmail();
    const thirdApp = await start();
    expect(mocks.navigationRef.routeNames).toEqual(["Init", "Login"]);
    expect(thirdApp.getCredentials()).toBeUndefined();
    // The sign-in that the next user has started must stay valid.
    expect(await thirdApp.signInAttempt.isOpen()).toBe(true);
    await close();
  },
);

it("doesn't open the launch link again after a restart unless the user taps it again", async () => {
  const { phone, server, start, close } = await setUpClosedApp();
  const { link: _, ...auth } = server.signIn({ email: "ada@example.com" });
  const userInfo = { auth, user_id: auth.user_id, email: auth.email };
  await phone.backendModules.call("StorageModule", "set", ["shared", { userInfo }]);
  const completedOnboarding = {
    hasAllowPrivate: true,
    completedOnboardingStep: 9,
    hasFinishOnboarding: true,
  };
  const storedSettings = { "app-settings": { settingsVersion: 4, ...completedOnboarding } };
  await phone.backendModules.call("StorageModule", "set", ["local", storedSettings]);

  const link = "talvoran://keyboard-settings";
  phone.openLink(link);
  await start();
  await expect
    .poll(() => mocks.navigationRef.routeNames)
    .toEqual(["Init", "Main", "KeyboardSettings"]);
  await start();
  expect(mocks.navigationRef.routeNames).toEqual(["Init", "Main"]);
  phone.main.close();
  phone.openLink(link);
  await start();
  await expect
    .poll(() => mocks.navigationRef.routeNames)
    .toEqual(["Init", "Main", "KeyboardSettings"]);
  await close();
});

it("opens the sign-in screen even if the disk is full and the clock was set back", async () => {
  const { phone, start, close } = await setUpClosedApp();
  const storedValues = { "sign-in-requested-at": Date.now() + 86_400_000 };
  await phone.backendModules.call("StorageModule", "set", ["local", storedValues]);
  phone.settings.update({ diskSize: 0 });
  await start();
  expect(mocks.navigationRef.routeNames).toEqual(["Init", "Login"]);
  await close();
});

it.each([500, 3500])(
  "opens the sign-in screen even if the storage fails for the first %i ms",
  async (ms) => {
    const { phone, start, close } = await setUpClosedApp();
    phone.failCallsFor(ms, "StorageModule");
    await start();
    expect(mocks.navigationRef.routeNames).toEqual(["Init", "Login"]);
    await close();
  },
);

it("closes the in-app browser and shows an error when the sign-in link has expired", async () => {
  const { phone, server, start, close } = await setUpClosedApp();
  phone.showApp("main");
  const app = await start();
  const { authInfoActions, localStorageService, setToastController, getCredentials } = app;
  app.startRuntime();
  const toasts: unknown[] = [];
  setToastController({
    show: () => {},
    close: () => {},
    closeAll: () => {},
    isActive: () => false,
    renderVariant: (...toast) => {
      toasts.push(toast);
      return () => createElement("p");
    },
  });
  await authInfoActions.loginWithEmail();
  await expect.poll(() => phone.main.webPage).not.toBeNull();
  const delayMs = 2 * 60 * 60 * 1000;
  await localStorageService.setItem("sign-in-requested-at", Date.now() - delayMs);
  const realNow = performance.now.bind(performance);
  vi.spyOn(performance, "now").mockImplementation(() => realNow() + delayMs);
  phone.openLink(server.signIn({ email: "ada@example.com" }).link);
  await expect.poll(() => toasts).toEqual([["error", expect.stringContaining("try again")]]);
  expect(phone.main.webPage).toBeNull();
  expect(getCredentials()).toBeUndefined();
  await close();
});
