import { afterEach, expect, it, vi } from "vitest";
import { advanceTime, runTimersUntil } from "../../../../phone/testing/fakeTime";
import { TestPhone } from "../../../../phone/testing/TestPhone";

const loadModules = async () => ({
  ...(await import("./dynamicIslandService")),
  ...(await import("../../../foundation/storage/localStorageService")),
  ...(await import("../../account/usage/userUsageService")),
  ...(await import("../../../i18n/i18n")),
  ...(await import("../../../i18n/initI18n")),
  ...(await import("../../../locales/main/localeFilesMap")),
});

afterEach(() => void vi.useRealTimers());

it("the Live Activity shows how much time the user has saved by dictating", async () => {
  const app = await new TestPhone().loadInApp("main", loadModules);
  const service = app.dynamicIslandService;
  await app.initI18n(app.MAIN_LOCALE_FILES_MAP, "main");
  await app.localStorageService.setItem("user-usage", {
    ...app.DEFAULT_USER_USAGE,
    mins_saved: 125,
  });
  vi.useFakeTimers();

  expect(await runTimersUntil(service.create())).toMatchObject({ success: true });
  const readyState = { activityStatus: "idle", statusText: "On", saveTimeText: "2h 5m saved" };
  expect(service.currentState).toEqual(readyState);
  await advanceTime(5100);
  expect(service.currentState).toEqual({ ...readyState, statusText: "" });

  await runTimersUntil(service.create());
  await runTimersUntil(service.update({ activityStatus: "recording", statusText: "Recording" }));
  expect(service.currentState).toMatchObject({ activityStatus: "recording", statusText: "" });
  await runTimersUntil(service.update({ activityStatus: "idle", statusText: "Done" }));
  await advanceTime(5100);
  expect(service.currentState.statusText).toBe("Done");

  await runTimersUntil(service.close());
  expect(service.currentState).toEqual({ activityStatus: "idle", statusText: "" });
  // The Android stub reports that Live Activities aren't supported.
  expect(await runTimersUntil(service.isSupported())).toBe(false);
  expect(await runTimersUntil(service.alert("one"))).toMatchObject({ success: false });
});
