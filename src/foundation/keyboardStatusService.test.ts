import { expect, test, vi } from "vitest";
import { TestPhone } from "../../phone/testing/TestPhone";

const loadModules = () => import("./keyboardStatusService");

test("getKeyboardStatus() reports whether the Talvoran keyboard is enabled and active", async () => {
  const phone = new TestPhone();
  const { keyboardStatusService: statusService, TALVORAN_KEYBOARD_ID } = await phone.loadInApp(
    "main",
    loadModules,
  );
  await statusService.switchKeyboard("");
  expect(await statusService.getActiveKeyboardId()).toBe(TALVORAN_KEYBOARD_ID);
  await statusService.switchNextKeyboard();
  await statusService.switchKeyboard();
  await statusService.switchNextKeyboard();
  expect(await statusService.getKeyboardStatus()).toEqual({
    enabled: true,
    active: false,
    fullAccessEnabled: true,
  });

  phone.settings.update({ keyboardEnabled: false });
  expect(await statusService.getKeyboardStatus()).toEqual({
    enabled: false,
    active: false,
    fullAccessEnabled: false,
  });
});

test("showKeyboardSwitcher() resolves when the keyboard picker opens, without waiting for the user's choice", async () => {
  const phone = new TestPhone();
  const { keyboardStatusService } = await phone.loadInApp("keyboard", loadModules);
  await keyboardStatusService.showKeyboardSwitcher();
  expect(phone.prompts.current?.choices).toEqual(["Talvoran", "Plain keyboard"]);
  phone.prompts.resolveCurrentPrompt("Plain keyboard");
  await vi.waitFor(async () => expect(await keyboardStatusService.isKeyboardActive()).toBe(false));
});
