import { expect, it } from "vitest";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";

it("knows that the phone is online again although the first state arrives late", async () => {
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
  // The phone responds to the calls in their order.
  await ReachabilityModule.getState();
  expect(networkInfoService.isNetworkConnected).toBe(true);
});
