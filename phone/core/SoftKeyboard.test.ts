import { expect, it } from "vitest";
import { TestPhone } from "../testing/TestPhone";

it('a hidden keyboard\'s AppState stays "active" until the user selects another keyboard', async () => {
  const phone = new TestPhone();
  const { AppState } = await phone.loadInApp("keyboard", () => import("react-native"));
  const states: string[] = [];
  AppState.addEventListener("change", (state) => states.push(state));
  expect(AppState.currentState).toBe("background");
  for (const _ of [1, 2]) {
    phone.focusTextField();
    phone.blurField();
  }
  phone.settings.update({ keyboardActive: false });
  phone.focusTextField();
  phone.settings.update({ keyboardActive: true });
  await expect.poll(() => states).toEqual(["active", "background", "active"]);
});
