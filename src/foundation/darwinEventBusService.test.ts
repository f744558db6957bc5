import { expect, test, vi } from "vitest";
import { TestPhone } from "../../phone/testing/phone";

const load = async () => ({
  bus: (await import("./darwinEventBusService")).darwinEventBusService,
  shared: (await import("./storage/sharedStorageService")).sharedStorageService,
});

const startApps = async () => {
  const phone = new TestPhone();
  return { main: await phone.run("main", load), keyboard: await phone.run("keyboard", load) };
};

test("both apps hear an event once, the sender too, and read what was written before it", async () => {
  const { main, keyboard } = await startApps();
  const heard: unknown[] = [];
  const ends = [main, keyboard].map(({ bus, shared }) => {
    bus.addListener("onUserInfoUpdate", async () => heard.push(await shared.getItem("userInfo")));
    return new Promise<void>((resolve) => bus.once("onAppDidActive", resolve));
  });
  await keyboard.shared.setItem("userInfo", { email: "ada@example.com", locale: undefined });
  await keyboard.bus.emit("onUserInfoUpdate");
  await vi.waitFor(() => expect(heard).toHaveLength(2));
  // Events keep their order: a second copy would have come before this one.
  await keyboard.bus.emit("onAppDidActive");
  await Promise.all(ends);
  expect(heard).toEqual([{ email: "ada@example.com" }, { email: "ada@example.com" }]);
});

test("subscriptions end by the handle, by a call of it, by the listener or after one event", async () => {
  const { main } = await startApps();
  const heard: string[] = [];
  const named = () => heard.push("named");
  const handle = main.bus.addListener("onAppDidActive", () => heard.push("handle"));
  const called = main.bus.addListener("onAppDidActive", () => heard.push("called"));
  main.bus.addListener("onAppDidActive", named);
  main.bus.once("onAppDidActive", () => heard.push("once"));
  main.bus.once("onAppDidActive", () => heard.push("never"))();
  main.bus.addListener("onAppDidActive", () => heard.push("|"));

  await main.bus.emit("onAppDidActive");
  await vi.waitFor(() => expect(heard).toEqual(["handle", "called", "named", "once", "|"]));
  handle.remove();
  called();
  main.bus.removeListener("onAppDidActive", named);
  await main.bus.emit("onAppDidActive");
  await vi.waitFor(() => expect(heard.slice(5)).toEqual(["|"]));
});

test("a ping succeeds only while the other app answers", async () => {
  const { main, keyboard } = await startApps();
  const answering = keyboard.bus.addListener("onPingKeyboardApp", () =>
    keyboard.bus.emit("onKeyboardAppPong"),
  );
  expect(await main.bus.pingApp("keyboard")).toEqual({ success: true });
  answering.remove();
  expect(await main.bus.pingApp("keyboard", { timeout: 20 })).toEqual({ success: false });
});
