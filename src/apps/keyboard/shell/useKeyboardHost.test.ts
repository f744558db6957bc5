// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { MAIN_APP_ID } from "../../../../phone/contract";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { renderHook } from "../../../../phone/testing/renderHook";
import { TestPhone } from "../../../../phone/testing/TestPhone";

const KEYBOARD_ID = "com.talvoran.mobile.keyboard";
const NOTES_APP_ID = "com.example.notes";

const loadKeyboard = () => import("./useKeyboardHost");
const loadMainApp = async () => ({
  ...(await import("../../main/shell/startup/useInitEventBus")),
  ...(await import("../../../foundation/darwinEventBusService")),
  ...(await import("../../../foundation/storage/sharedStorageService")),
});

async function openKeyboard({ hostAppBundleId = NOTES_APP_ID, darkMode = false } = {}) {
  const phone = new TestPhone({ darkMode });
  const { useKeyboardHost } = await phone.loadInApp("keyboard", loadKeyboard);
  const mount = () =>
    renderHook(() => useKeyboardHost({ keyboardId: KEYBOARD_ID, hostAppBundleId, returnType: 0 }));
  return { phone, mount };
}

it("updates the host app's ID when a text field in another app gets the focus", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusTextField("Hello");
  const host = mount();
  await vi.waitFor(() => expect(host.current.input.hasText).toBe(true));

  phone.changeHostText("Hello", 1, 3);
  await vi.waitFor(() => expect(host.current.input.selectedText).toBe("el"));

  const otherKeyboardEvent = { keyboardId: "another", hostAppBundleId: "x", returnType: 2 };
  phone.emit("keyboard", "onKeyboardWillHide", otherKeyboardEvent);
  phone.focusField(new FakeTextField("com.example.mail", 0, 4));
  await vi.waitFor(() =>
    expect(host.current).toMatchObject({
      showId: 2,
      keyboard: { hostAppBundleId: "com.example.mail", returnType: 4, isReady: true },
    }),
  );
  // If an event lacks the host app's ID, the keyboard keeps the previous ID.
  phone.emit("keyboard", "onKeyboardDidShow", { keyboardId: KEYBOARD_ID, hostAppBundleId: "" });
  phone.blurField();
  await vi.waitFor(() => expect(host.current.showId).toBe(0));
  expect(host.current.keyboard).toMatchObject({
    hostAppBundleId: "com.example.mail",
    returnType: 4,
  });
});

it("returns a new `showId` when the keyboard is hidden and immediately shown again", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusTextField();
  const host = mount();
  phone.blurField();
  phone.focusTextField();
  await vi.waitFor(() => expect(host.current.showId).toBe(2));
});

it("treats the keyboard as hidden if the text field lost focus before the first render", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusTextField();
  phone.blurField();
  await new Promise((resolve) => setTimeout(resolve, 50));
  const host = mount();
  await vi.waitFor(() => expect(host.current.showId).toBe(0));
  phone.focusTextField();
  await vi.waitFor(() => expect(host.current.showId).toBe(2));
});

it("makes no native calls while the keyboard is hidden", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusTextField("Hello");
  const host = mount();
  await vi.waitFor(() => expect(host.current.input.hasText).toBe(true));
  phone.blurField();
  await vi.waitFor(() => expect(host.current.showId).toBe(0));
  const previousLogLength = phone.getLogEntries().length;
  await new Promise((resolve) => setTimeout(resolve, 1200));
  expect(phone.getLogEntries().slice(previousLogLength)).toEqual([]);
});

it("updates the selected text when another text field gets the focus", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusTextField("Hello", 0, 5);
  const host = mount();
  const expectInput = (selectedText: string, hasText: boolean) =>
    vi.waitFor(() => expect(host.current.input).toEqual({ selectedText, hasText }));
  await expectInput("Hello", true);
  // The user switches to another field of the same app, and the keyboard stays visible.
  phone.focusField(new FakeTextField(NOTES_APP_ID));
  await expectInput("", false);
  phone.focusTextField("Hello", 0, 5);
  await expectInput("Hello", true);
  phone.focusField(new FakeTextField("com.example.mail"));
  await expectInput("", false);
  // Some apps focus the next field as soon as the user has filled in the current one.
  phone.emit("keyboard", "onTextDidChange", { returnType: 0, selectedText: "Hello" });
  phone.focusField(new FakeTextField("com.example.mail", 0, 4));
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(host.current).toMatchObject({ keyboard: { returnType: 4 }, input: { selectedText: "" } });
});

it("reads the selected text itself if a busy host app reports a selection without the text", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusTextField("Hello", 0, 5);
  const host = mount();
  const expectSelectedText = (text: string) =>
    vi.waitFor(() => expect(host.current.input.selectedText).toBe(text));
  await expectSelectedText("Hello");
  phone.emit("keyboard", "onTextDidChange", { selectedText: "" });
  await expectSelectedText("");
  phone.emit("keyboard", "onTextDidChange", {});
  await expectSelectedText("Hello");
});

it("switches between light and dark mode when the system's color scheme changes", async () => {
  const { phone, mount } = await openKeyboard({ darkMode: true });
  phone.focusTextField();
  const host = mount();
  expect(host.current.colorMode).toBe("dark");
  phone.settings.update({ darkMode: false });
  await vi.waitFor(() => expect(host.current.colorMode).toBe("light"));
});

it.each([
  ["as the main app if the main app is in the foreground", "active", MAIN_APP_ID],
  ["as unknown if the main app is in the background", "background", ""],
])("treats a host app without an app ID %s", async (_, status, expectedAppId) => {
  const { phone, mount } = await openKeyboard({ hostAppBundleId: "" });
  phone.focusField(new FakeTextField(""));
  const mainApp = await phone.loadInApp("main", loadMainApp);
  renderHook(mainApp.useInitEventBus);
  await mainApp.sharedStorageService.setItem("mainAppState", {
    timestamp: 1,
    status,
    isPIPActive: false,
  });
  const host = mount();
  expect(host.current.keyboard.isReady).toBe(false);
  await vi.waitFor(() => expect(host.current.keyboard.isReady).toBe(true));
  expect(host.current.keyboard.hostAppBundleId).toBe(expectedAppId);

  // The main app may report late that it is in the foreground.
  await mainApp.darwinEventBusService.emit("onAppDidActive");
  await vi.waitFor(() => expect(host.current.keyboard.isSelfApp).toBe(true));
});
