import { expect, it } from "vitest";
import { TestPhone } from "../testing/TestPhone";

it("a color scheme set by the main app also applies to the keyboard until the main app resets it", async () => {
  const phone = new TestPhone();
  const main = await phone.loadInApp("main", () => import("react-native"));
  const keyboard = await phone.loadInApp("keyboard", () => import("react-native"));
  const getColorSchemes = () =>
    [main, keyboard].map(({ Appearance }) => Appearance.getColorScheme());

  main.Appearance.setColorScheme("light");
  phone.settings.update({ darkMode: true });
  await expect.poll(() => phone.colorScheme).toBe("light");
  expect(getColorSchemes()).toEqual(["light", "light"]);

  main.Appearance.setColorScheme("unspecified");
  await expect.poll(getColorSchemes).toEqual(["dark", "dark"]);
});
