import { expect, it } from "vitest";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";

it("ignores the initial network state if it arrives after a newer network event", async () => {
  const phone = new FaultyPhone({ online: false });
  phone.getFault = () => ({ delayMs: 50 });
  const { networkInfoService, ReachabilityModule } = await phone.loadInApp(
    "keyboard",
    async () => ({
      ...(await import("./networkInfoService")),
      ...(await import("../../foundation/native/ReachabilityModule")),
    }),
  );
  phone.settings.update({ online: true });
  // Native calls return in order. So when this call returns, the service has already received the
  // result of its own first call.
  await ReachabilityModule.getState();
  expect(networkInfoService.isNetworkConnected).toBe(true);
});
