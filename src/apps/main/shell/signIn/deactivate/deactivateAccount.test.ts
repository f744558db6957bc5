// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { signedInPhone } from "../../../../../../phone/testing/signedInPhone";

vi.mock("../../navigation/navigationRef", () => ({ navigationRef: { isReady: () => false } }));

async function start() {
  const { phone, server, auth } = await signedInPhone();
  const app = await phone.run("main", async () => ({
    ...(await import("./deactivateAccount")),
    ...(await import("../../../../../services/account/userInfoService")),
    ...(await import("../../../../../ui/overlays/GlobalToast")),
  }));
  const toasts: unknown[] = [];
  app.setToastHost({
    show: ({ id }) => toasts.push(id),
    close() {},
    closeAll() {},
    isActive: (id) => toasts.includes(id),
    renderVariant: (_, message) => {
      toasts.push(message);
      return () => null as never;
    },
  });
  return { ...app, server, auth, toasts };
}

it("closes the account and signs out", async () => {
  const { deactivateAccount, userInfoService, server } = await start();
  expect(await deactivateAccount("  too quiet ")).toBe(true);
  const request = server.control.log().find(({ path }) => path === "/user/delete_account");
  expect(request?.body).toEqual({ reason: "too quiet" });
  await expect.poll(() => userInfoService.isLogin()).toBe(false);
});

it("stays signed in when the server refuses, and says so once", async () => {
  const { deactivateAccount, userInfoService, server, toasts } = await start();
  const refusal = { status: "ERROR", message: "Not today." };
  for (const _ of [1, 2]) {
    server.control.addRule({ path: "/user/delete_account", status: 400, body: refusal });
    expect(await deactivateAccount("")).toBe(false);
  }
  expect(toasts.filter((text) => text === "Not today.")).toHaveLength(1);
  expect(await userInfoService.isLogin()).toBe(true);
});
