// @vitest-environment jsdom
import { expect, it, vi } from "vitest";
import { MAIN_APP_ID } from "../../../../phone/contract";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { TestPhone } from "../../../../phone/testing/phone";
import { renderHook } from "../../../../phone/testing/renderHook";

const ID = "com.talvoran.mobile.keyboard";
const NOTES = "com.example.notes";

const loadKeyboard = () => import("./useKeyboardHost");
const loadMain = async () => ({
  ...(await import("../../main/shell/startup/useInitEventBus")),
  ...(await import("../../../foundation/darwinEventBusService")),
  ...(await import("../../../foundation/storage/sharedStorageService")),
});

async function openKeyboard({ hostAppBundleId = NOTES, darkMode = false } = {}) {
  const phone = new TestPhone({ darkMode });
  const { useKeyboardHost } = await phone.run("keyboard", loadKeyboard);
  const mount = () =>
    renderHook(() => useKeyboardHost({ keyboardId: ID, hostAppBundleId, returnType: 0 }));
  return { phone, mount };
}

it("exists between the show and the hide events of its own id, and knows the field", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusText("Hello");
  const host = mount();
  await vi.waitFor(() => expect(host.current.input.hasText).toBe(true));

  phone.hostWrites("Hello", 1, 3);
  await vi.waitFor(() => expect(host.current.input.selectedText).toBe("el"));

  const other = { keyboardId: "another", hostAppBundleId: "x", returnType: 2 };
  phone.emit("keyboard", "onKeyboardWillHide", other);
  phone.focusField(new FakeTextField("com.example.mail", 0, 4));
  await vi.waitFor(() =>
    expect(host.current).toMatchObject({
      showing: 2,
      keyboard: { hostAppBundleId: "com.example.mail", returnType: 4, isReady: true },
    }),
  );
  // A host may not say who it is.
  phone.emit("keyboard", "onKeyboardDidShow", { keyboardId: ID, hostAppBundleId: "" });
  phone.blurField();
  await vi.waitFor(() => expect(host.current.showing).toBe(0));
  expect(host.current.keyboard).toMatchObject({
    hostAppBundleId: "com.example.mail",
    returnType: 4,
  });
});

it("begins anew although one showing follows the other at once", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusText();
  const host = mount();
  phone.blurField();
  phone.focusText();
  await vi.waitFor(() => expect(host.current.showing).toBe(2));
});

it("hides when its field was left before it was drawn", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusText();
  phone.blurField();
  await new Promise((resolve) => setTimeout(resolve, 50));
  const host = mount();
  await vi.waitFor(() => expect(host.current.showing).toBe(0));
  phone.focusText();
  await vi.waitFor(() => expect(host.current.showing).toBe(2));
});

it("asks nothing of the field while it is hidden", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusText("Hello");
  const host = mount();
  await vi.waitFor(() => expect(host.current.input.hasText).toBe(true));
  phone.blurField();
  await vi.waitFor(() => expect(host.current.showing).toBe(0));
  const before = phone.log().length;
  await new Promise((resolve) => setTimeout(resolve, 1200));
  expect(phone.log().slice(before)).toEqual([]);
});

it("knows the field in which the user writes, not the one before", async () => {
  const { phone, mount } = await openKeyboard();
  phone.focusText("Hello", 0, 5);
  const host = mount();
  const knows = (selectedText: string, hasText: boolean) =>
    vi.waitFor(() => expect(host.current.input).toEqual({ selectedText, hasText }));
  await knows("Hello", true);
  // The next one of the same app: the keyboard stays up.
  phone.focusField(new FakeTextField(NOTES));
  await knows("", false);
  phone.focusText("Hello", 0, 5);
  await knows("Hello", true);
  phone.focusField(new FakeTextField("com.example.mail"));
  await knows("", false);
  // Some apps go to the next field with the last letter of this one.
  phone.emit("keyboard", "onTextDidChange", { returnType: 0, selectedText: "Hello" });
  phone.focusField(new FakeTextField("com.example.mail", 0, 4));
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(host.current).toMatchObject({ keyboard: { returnType: 4 }, input: { selectedText: "" } });
});

it("takes the phone's colours, and follows them", async () => {
  const { phone, mount } = await openKeyboard({ darkMode: true });
  phone.focusText();
  const host = mount();
  expect(host.current.colorMode).toBe("dark");
  phone.settings.change({ darkMode: false });
  await vi.waitFor(() => expect(host.current.colorMode).toBe("light"));
});

it.each([
  ["is in front", "active", MAIN_APP_ID],
  ["runs behind", "background", ""],
])("takes a host without an id for the main app when that one %s", async (_, status, id) => {
  const { phone, mount } = await openKeyboard({ hostAppBundleId: "" });
  phone.focusField(new FakeTextField(""));
  const main = await phone.run("main", loadMain);
  renderHook(main.useInitEventBus);
  await main.sharedStorageService.setItem("mainAppState", {
    timestamp: 1,
    status,
    isPIPActive: false,
  });
  const host = mount();
  expect(host.current.keyboard.isReady).toBe(false);
  await vi.waitFor(() => expect(host.current.keyboard.isReady).toBe(true));
  expect(host.current.keyboard.hostAppBundleId).toBe(id);

  // It may come to the front only now.
  await main.darwinEventBusService.emit("onAppDidActive");
  await vi.waitFor(() => expect(host.current.keyboard.isSelfApp).toBe(true));
});
