import { expect, test, vi } from "vitest";
import { TestPhone } from "../../phone/testing/phone";

const load = () => import("./keyboardStatusService");

test("Talvoran's keyboard hands over to another one, and only the user brings it back", async () => {
  const phone = new TestPhone();
  const { keyboardStatusService: keyboards, TALVORAN_KEYBOARD_ID } = await phone.run("main", load);
  await keyboards.switchKeyboard("");
  expect(await keyboards.getActiveKeyboardId()).toBe(TALVORAN_KEYBOARD_ID);
  await keyboards.switchNextKeyboard();
  await keyboards.switchKeyboard();
  await keyboards.switchNextKeyboard();
  expect(await keyboards.getKeyboardStatus()).toEqual({
    enabled: true,
    active: false,
    fullAccessEnabled: true,
  });

  phone.settings.change({ keyboardEnabled: false });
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
