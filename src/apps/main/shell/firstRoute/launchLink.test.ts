// @vitest-environment jsdom
import { createElement } from "react";
import { expect, it, vi } from "vitest";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { startTalvoranServer } from "../../../../../server/startTalvoranServer";
import type { Pages } from "../testing/Pages";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("../navigation/navigationRef", () => pages);
vi.mock("../../../../ui/overlays/GlobalActionSheet", () => ({
  GlobalActionSheet: { getState: () => null },
}));

const load = async () => ({
  ...(await import("./useFirstRoute")),
  ...(await import("../signIn/authInfo")),
  ...(await import("../signIn/signInRequest")),
  ...(await import("../startup/startRuntime")),
  ...(await import("../testing/Pages")),
  ...(await import("../../../../foundation/settings/appSettingService")),
  ...(await import("../../../../foundation/storage/localStorageService")),
  ...(await import("../../../../services/account/userInfoService")),
  ...(await import("../../../../ui/overlays/GlobalToast")),
});

/** A phone whose main app a person has closed. */
async function closedApp({ tellsLaunch = true } = {}) {
  const server = await startTalvoranServer();
  const phone = new FaultyPhone();
  const shared = { TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: server.url };
  await phone.own.call("StorageModule", "set", ["shared", shared]);
  phone.trouble = (step) => ({ fails: !tellsLaunch && step === "AppLaunchModule.getLaunchInfo" });
  phone.main.close();
  let screen: ReturnType<typeof renderHook> | undefined;
  /** The phone has ended the script before, if there was one. */
  const start = async () => {
    const app = await phone.run("main", load);
    screen?.unmount();
    pages.navigationRef = new app.Pages();
    screen = renderHook(app.useFirstRoute);
    const credentials = () => pages.navigationRef.routes.at(-1)?.params;
    await expect.poll(() => pages.navigationRef.names.length).toBeGreaterThan(1);
    return { ...app, credentials };
  };
  return { phone, server, start, close: () => server.close() };
}

it.each([
  [true, "the phone tells what has started the app"],
  [false, "it does not"],
])("lets nobody in by the link that has let in the last person (%s: %s)", async (tellsLaunch) => {
  const { phone, server, start, close } = await closedApp({ tellsLaunch });
  const first = await start();
  await first.authInfoActions.loginWithEmail();
  const { link } = server.signIn({ email: "ada@example.com" });
  phone.main.close();
  phone.open(link);
  const ada = await start();
  const brought = ada.credentials();
  expect(brought).toMatchObject({ email: "ada@example.com" });
  await ada.authInfoActions.loginWithAuthInfo(brought as object);
  expect(await ada.userInfoService.isLogin()).toBe(true);
  await ada.authInfoActions.logout();

  await ada.authInfoActions.loginWithEmail();
  const next = await start();
  expect(pages.navigationRef.names).toEqual(["Init", "Login"]);
  expect(next.credentials()).toBeUndefined();
  // What the next one waits for still lets them in.
  expect(await next.signInRequest.isOpen()).toBe(true);
  await close();
});

it("follows the link that opened the window once, and again when it is tapped again", async () => {
  const { phone, server, start, close } = await closedApp();
  const { link: _, ...auth } = server.signIn({ email: "ada@example.com" });
  const userInfo = { auth, user_id: auth.user_id, email: auth.email };
  await phone.own.call("StorageModule", "set", ["shared", { userInfo }]);
  const done = { hasAllowPrivate: true, completedOnboardingStep: 9, hasFinishOnboarding: true };
  const settings = { "app-settings": { settingsVersion: 4, ...done } };
  await phone.own.call("StorageModule", "set", ["local", settings]);

  const link = "talvoran://keyboard-settings";
  phone.open(link);
  await start();
  await expect.poll(() => pages.navigationRef.names).toEqual(["Init", "Main", "KeyboardSettings"]);
  await start();
  expect(pages.navigationRef.names).toEqual(["Init", "Main"]);
  phone.main.close();
  phone.open(link);
  await start();
  await expect.poll(() => pages.navigationRef.names).toEqual(["Init", "Main", "KeyboardSettings"]);
  await close();
});

it("opens the first page on a full phone whose clock was set back", async () => {
  const { phone, start, close } = await closedApp();
  const tomorrow = { "sign-in-requested-at": Date.now() + 86_400_000 };
  await phone.own.call("StorageModule", "set", ["local", tomorrow]);
  phone.settings.change({ diskSize: 0 });
  await start();
  expect(pages.navigationRef.names).toEqual(["Init", "Login"]);
  await close();
});

it("opens the first page although the storage fails for a while at the start", async () => {
  const { phone, start, close } = await closedApp();
  phone.failFor(500, "StorageModule");
  await start();
  expect(pages.navigationRef.names).toEqual(["Init", "Login"]);
  await close();
});

it("tells whoever waits behind the website that their link comes too late", async () => {
  const { phone, server, start, close } = await closedApp();
  phone.show("main");
  const app = await start();
  const { authInfoActions, localStorageService, setToastHost, credentials } = app;
  app.startRuntime();
  const told: unknown[] = [];
  setToastHost({
    show: () => {},
    close: () => {},
    closeAll: () => {},
    isActive: () => false,
    renderVariant: (...toast) => {
      told.push(toast);
      return () => createElement("p");
    },
  });
  await authInfoActions.loginWithEmail();
  await expect.poll(() => phone.main.webPage).not.toBeNull();
  const later = 2 * 60 * 60 * 1000;
  await localStorageService.setItem("sign-in-requested-at", Date.now() - later);
  const now = performance.now.bind(performance);
  vi.spyOn(performance, "now").mockImplementation(() => now() + later);
  phone.open(server.signIn({ email: "ada@example.com" }).link);
  await expect.poll(() => told).toEqual([["error", expect.stringContaining("try again")]]);
  expect(phone.main.webPage).toBeNull();
  expect(credentials()).toBeUndefined();
  await close();
});
