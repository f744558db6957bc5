import { expect, it } from "vitest";
import { TestPhone } from "../testing/phone";

it("hides its own dark mode from both apps while one of them asks for a scheme", async () => {
  const phone = new TestPhone();
  const main = await phone.run("main", () => import("react-native"));
  const keyboard = await phone.run("keyboard", () => import("react-native"));
  const schemes = () => [main, keyboard].map(({ Appearance }) => Appearance.getColorScheme());

  main.Appearance.setColorScheme("light");
  phone.settings.change({ darkMode: true });
  await expect.poll(() => phone.colorScheme).toBe("light");
  expect(schemes()).toEqual(["light", "light"]);

  main.Appearance.setColorScheme("unspecified");
  await expect.poll(schemes).toEqual(["dark", "dark"]);
});
