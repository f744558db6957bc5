import { expect, test, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/TestPhone";

test("openOverlayActivity() fails for components that the main app hasn't registered", async () => {
  const phone = new TestPhone();
  const { AppHelperModule } = await phone.loadInApp("main", () => import("./AppHelperModule"));
  phone.main.onScriptLoaded(["floating"]);
  expect(await AppHelperModule.openOverlayActivity("floating")).toMatchObject({ code: 0 });
  expect(await AppHelperModule.openOverlayActivity("unknown")).toMatchObject({ code: 1 });
  await AppHelperModule.closeOverlayActivity();
  await AppHelperModule.closeOverlayActivity();
  const rootCalls = phone.getLogEntries().filter(({ name }) => /mountRoot/i.test(name));
  expect(rootCalls.map(({ name, detail }) => [name, detail])).toEqual([
    ["mountRoot", { component: "floating", props: {} }],
    ["unmountRoot", { component: "floating" }],
  ]);
});

test("dispatchMainQueue() logs a warning instead of failing if the native module doesn't implement it", async () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.resetModules();
  const { AppHelperModule } = await import("./AppHelperModule");
  expect(await AppHelperModule.dispatchMainQueue()).toBe(true);
  expect(warn).toHaveBeenCalledExactlyOnceWith(
    "[AppHelperModule] dispatchMainQueue not available on Android",
  );
  expect(await AppHelperModule.jump("com.example.notes")).toEqual({
    code: 0,
    message: "",
    data: "",
  });
  warn.mockRestore();
});
