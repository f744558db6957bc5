// @vitest-environment jsdom
import { expect, it } from "vitest";
import { mountHook } from "../../../phone/testing/mountHook";
import { signedInPhone } from "../../../phone/testing/signedInPhone";

it("asks the server at the start and at every return to the main app", async () => {
  const { phone, server } = await signedInPhone();
  phone.show("main");
  const { useInitUserInfo, useUserInfoState } = await phone.run(
    "main",
    () => import("./userInfoState"),
  );
  const asked = () =>
    server.control.log().filter(({ path }) => path === "/user/get_user_info").length;
  mountHook(() => useInitUserInfo(true));
  await expect.poll(() => useUserInfoState.getState().client_user_id).toBeTruthy();
  expect(asked()).toBe(1);
  phone.show("notes");
  phone.show("main");
  await expect.poll(asked).toBe(2);
});
