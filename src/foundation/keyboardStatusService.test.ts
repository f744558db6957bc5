import { expect, test, vi } from "vitest";
import { TestPhone } from "../../phone/testing/phone";

const load = () => import("./keyboardStatusService");

test("a keyboard is chosen among those that are enabled", async () => {
  const phone = new TestPhone({ keyboardActive: false });
  const { keyboardStatusService: keyboards, TALVORAN_KEYBOARD_ID } = await phone.run("main", load);
  expect(await keyboards.getKeyboardStatus()).toEqual({
    enabled: true,
    active: false,
    fullAccessEnabled: true,
  });
  await keyboards.switchKeyboard("");
  expect(await keyboards.isKeyboardActive()).toBe(false);
  await keyboards.switchKeyboard();
  expect(await keyboards.getActiveKeyboardId()).toBe(TALVORAN_KEYBOARD_ID);
  await keyboards.switchNextKeyboard();
  expect(await keyboards.isKeyboardActive()).toBe(false);

  phone.settings.change({ keyboardEnabled: false });
  await keyboards.switchKeyboard();
  await keyboards.switchNextKeyboard();
  expect(await keyboards.getKeyboardStatus()).toEqual({
    enabled: false,
    active: false,
    fullAccessEnabled: false,
  });
});

test("the picker is open when the call returns, and the person chooses later", async () => {
  const phone = new TestPhone();
  const { keyboardStatusService } = await phone.run("keyboard", load);
  await keyboardStatusService.showKeyboardSwitcher();
  expect(phone.prompts.open?.choices).toEqual(["Talvoran", "Plain keyboard"]);
  phone.prompts.answer("Plain keyboard");
  await vi.waitFor(async () => expect(await keyboardStatusService.isKeyboardActive()).toBe(false));
});
