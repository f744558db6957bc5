import { expect, it } from "vitest";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";

it("ignores the initial network state if it arrives after a change of the state", async () => {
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
  // Native calls return in order, so the service has received its first state before this call
  // returns.
  await ReachabilityModule.getState();
  expect(networkInfoService.isNetworkConnected).toBe(true);
});
