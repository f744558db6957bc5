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
  ["Android asks nobody", load, "inactive", ["active"], 0],
  [
    "iOS asks again behind another question",
    withIOSPlatform(load),
    "inactive",
    ["active", "active"],
    2,
  ],
  [
    "iOS leaves it when the app is left",
    withIOSPlatform(load),
    "inactive",
    ["background", "active"],
    1,
  ],
  ["iOS asks once in an app that is in front", withIOSPlatform(load), "active", ["active"], 1],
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
  // Nobody has decided yet.
  const requestTracking = vi.fn(async () => 0);
  Object.assign(app.InstallAttributionModule ?? {}, { requestTracking });
  const { current } = renderHook(app.useRequestAppTracking);
  await current.requestAppTrackingWithRetry();
  for (const nextState of stateChanges) listener?.(nextState);
  expect(requestTracking).toHaveBeenCalledTimes(requestCount);
  expect(listener).toBeUndefined();
});
