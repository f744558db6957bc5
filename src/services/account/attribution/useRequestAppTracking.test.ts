// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { renderHook } from "../../../../phone/testing/renderHook";
import { TestPhone } from "../../../../phone/testing/TestPhone";
import { withIOSPlatform } from "../../../../phone/testing/withIOSPlatform";

const load = async () => ({
  ...(await import("react-native")),
  ...(await import("./adjustActions")),
  ...(await import("./useRequestAppTracking")),
  ...(await import("../../../foundation/native/InstallAttributionModule")),
});

it.each<[string, typeof load, string, string[], number]>([
  ["doesn't request the tracking permission on Android", load, "inactive", ["active"], 0],
  [
    "requests the tracking permission again on iOS after another system dialog has closed",
    withIOSPlatform(load),
    "inactive",
    ["active", "active"],
    2,
  ],
  [
    "doesn't request the tracking permission again on iOS when the user leaves the app",
    withIOSPlatform(load),
    "inactive",
    ["background", "active"],
    1,
  ],
  [
    "requests the tracking permission only once on iOS if the app is active",
    withIOSPlatform(load),
    "active",
    ["active"],
    1,
  ],
])("%s", async (_, loadModules, state, stateChanges, requestCount) => {
  const app = await new TestPhone().loadInApp("main", loadModules);
  let listener: ((state: string) => void) | undefined;
  const remove = () => {
    listener = undefined;
  };
  vi.spyOn(app.AppState, "currentState", "get").mockReturnValue(state as "active");
  vi.spyOn(app.AppState, "addEventListener").mockImplementation((_event, newListener) => {
    listener = newListener as typeof listener;
    return { remove };
  });
  // The user hasn't decided yet (`TRACKING_NOT_DETERMINED`).
  const requestTracking = vi.fn(async () => 0);
  Object.assign(app.InstallAttributionModule ?? {}, { requestTracking });
  const { current } = renderHook(app.useRequestAppTracking);
  await current.requestAppTrackingWithRetry();
  for (const nextState of stateChanges) listener?.(nextState);
  expect(requestTracking).toHaveBeenCalledTimes(requestCount);
  expect(listener).toBeUndefined();
});
