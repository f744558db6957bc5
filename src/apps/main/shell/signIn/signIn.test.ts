// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { signedInPhone } from "../../../../../phone/testing/signedInPhone";

const pages = vi.hoisted(() => ({ isReady: () => true, reset: vi.fn() }));
vi.mock("../navigation/navigationRef", () => ({ navigationRef: pages }));

const load = async () => ({
  ...(await import("./authInfo")),
  ...(await import("../../../../services/account/userInfoState")),
  ...(await import("../../../../services/account/userInfoService")),
});

it("signs out and in", async () => {
  const { phone, server } = await signedInPhone();
  phone.show("main");
  const app = await phone.run("main", load);
  await app.userInfoActions.getUserInfo();
  await app.authInfoActions.logout();
  expect(await app.userInfoService.isLogin()).toBe(false);
  await app.authInfoActions.loginWithEmail();
  await expect.poll(() => phone.main.webPage?.url).toContain("/login/email");
  const auth = server.signIn({ email: "grace@example.com" });
  await app.authInfoActions.loginWithAuthInfo({ ...auth });
  expect(app.useUserInfoState.getState()).toMatchObject({ email: "grace@example.com" });
});
