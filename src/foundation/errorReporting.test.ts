import { expect, onTestFinished, test, vi } from "vitest";
import { FaultyPhone } from "../../phone/testing/FaultyPhone";

// This test mocks Hermes. `npm run build:android` runs the same check in the real engine.
test("reports unhandled promise rejections in a release build", async () => {
  const enablePromiseRejectionTracker = vi.fn();
  vi.stubGlobal("ErrorUtils", { getGlobalHandler: () => {}, setGlobalHandler: () => {} });
  vi.stubGlobal("HermesInternal", { enablePromiseRejectionTracker });
  onTestFinished(() => void vi.unstubAllGlobals());
  const phone = new FaultyPhone();
  const reportedEvents: unknown[] = [];
  phone.onCallCompleted = (_, callName, [event]) => {
    if (callName === "ErrorReportingModule.send") reportedEvents.push(event);
  };
  const { startErrorReporting } = await phone.loadInApp("main", () => import("./errorReporting"));
  startErrorReporting();
  const [options] = enablePromiseRejectionTracker.mock.calls[0] ?? [];
  options.onUnhandled(0, new Error("disk full"));
  await expect.poll(() => reportedEvents).toMatchObject([{ level: "error", message: "disk full" }]);
});
