import { expect, test, vi } from "vitest";
import { TestPhone } from "../../phone/testing/TestPhone";

const loadModules = async () => ({
  eventBus: (await import("./darwinEventBusService")).darwinEventBusService,
  sharedStorageService: (await import("./storage/sharedStorageService")).sharedStorageService,
});

const startApps = async () => {
  const phone = new TestPhone();
  return {
    main: await phone.loadInApp("main", loadModules),
    keyboard: await phone.loadInApp("keyboard", loadModules),
  };
};

test("the main app and the keyboard each receive an event exactly once", async () => {
  const { main, keyboard } = await startApps();
  const receivedUserInfos: unknown[] = [];
  const finalEvents = [main, keyboard].map(({ eventBus, sharedStorageService }) => {
    eventBus.addListener("onUserInfoUpdate", async () =>
      receivedUserInfos.push(await sharedStorageService.getItem("userInfo")),
    );
    return new Promise<void>((resolve) => eventBus.once("onAppDidActive", resolve));
  });
  await keyboard.sharedStorageService.setItem("userInfo", {
    email: "ada@example.com",
    locale: undefined,
  });
  await keyboard.eventBus.emit("onUserInfoUpdate");
  await vi.waitFor(() => expect(receivedUserInfos).toHaveLength(2));
  // Events arrive in order, so a duplicate of the first event would arrive before this one.
  await keyboard.eventBus.emit("onAppDidActive");
  await Promise.all(finalEvents);
  expect(receivedUserInfos).toEqual([{ email: "ada@example.com" }, { email: "ada@example.com" }]);
});

test("event listeners aren't called again after they have been removed", async () => {
  const { main } = await startApps();
  const calledListeners: string[] = [];
  const removedListener = () => calledListeners.push("named");
  const subscription = main.eventBus.addListener("onAppDidActive", () =>
    calledListeners.push("handle"),
  );
  const unsubscribe = main.eventBus.addListener("onAppDidActive", () =>
    calledListeners.push("called"),
  );
  main.eventBus.addListener("onAppDidActive", removedListener);
  main.eventBus.once("onAppDidActive", () => calledListeners.push("once"));
  main.eventBus.once("onAppDidActive", () => calledListeners.push("never"))();
  main.eventBus.addListener("onAppDidActive", () => calledListeners.push("|"));

  await main.eventBus.emit("onAppDidActive");
  await vi.waitFor(() =>
    expect(calledListeners).toEqual(["handle", "called", "named", "once", "|"]),
  );
  subscription.remove();
  unsubscribe();
  main.eventBus.removeListener("onAppDidActive", removedListener);
  await main.eventBus.emit("onAppDidActive");
  await vi.waitFor(() => expect(calledListeners.slice(5)).toEqual(["|"]));
});

test("pingApp() returns success only if the other app responds before the timeout", async () => {
  const { main, keyboard } = await startApps();
  const pongSubscription = keyboard.eventBus.addListener("onPingKeyboardApp", () =>
    keyboard.eventBus.emit("onKeyboardAppPong"),
  );
  expect(await main.eventBus.pingApp("keyboard")).toEqual({ success: true });
  pongSubscription.remove();
  expect(await main.eventBus.pingApp("keyboard", { timeout: 20 })).toEqual({ success: false });
});
