// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { onIOS } from "../../../../phone/testing/onIOS";
import { TestPhone } from "../../../../phone/testing/phone";
import { renderHook } from "../../../../phone/testing/renderHook";

const load = async () => ({
  ...(await import("react-native")),
  ...(await import("./adjustActions")),
  ...(await import("./useRequestAppTracking")),
  ...(await import("../../../foundation/native/InstallAttributionModule")),
});

it.each<[string, typeof load, string, string[], number]>([
  ["Android asks nobody", load, "inactive", ["active"], 0],
  ["iOS asks again behind another question", onIOS(load), "inactive", ["active", "active"], 2],
  ["iOS leaves it when the app is left", onIOS(load), "inactive", ["background", "active"], 1],
  ["iOS asks once in an app that is in front", onIOS(load), "active", ["active"], 1],
])("%s", async (_, system, state, changes, questions) => {
  const app = await new TestPhone().run("main", system);
  let listener: ((state: string) => void) | undefined;
  const remove = () => {
    listener = undefined;
  };
  vi.spyOn(app.AppState, "currentState", "get").mockReturnValue(state as "active");
  vi.spyOn(app.AppState, "addEventListener").mockImplementation((_event, next) => {
    listener = next as typeof listener;
    return { remove };
  });
  // Nobody has decided yet.
  const requestTracking = vi.fn(async () => 0);
  Object.assign(app.InstallAttributionModule ?? {}, { requestTracking });
  const { current } = renderHook(app.useRequestAppTracking);
  await current.requestAppTrackingWithRetry();
  for (const next of changes) listener?.(next);
  expect(requestTracking).toHaveBeenCalledTimes(questions);
  expect(listener).toBeUndefined();
});
