import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import { atRest } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { SILENT_ROOM, say } from "./say";

const TO_SERVER_AND_BACK = { timeout: 20_000 };

it("teaches a newcomer to dictate and to translate, and then asks its questions", async () => {
  const phone = await openPhone(SILENT_ROOM, { asNew: true });
  const { page, main, keyboard } = phone;
  const tap = async (target: Locator) => phone.tap(await atRest(target));
  const button = (name: string) => main.getByRole("button", { name, exact: true }).last();
  const heading = (name: string) => main.getByRole("heading", { name, exact: true }).last();
  await page.evaluate(() => {
    window.phone.set({
      permissions: { microphone: "granted" },
      keyboardEnabled: true,
      keyboardActive: true,
    });
    window.phone.show("main");
  });
  await phone.signIn("ada@example.com");
  await tap(button("Agree and Continue"));

  await heading("Now, Dictate").waitFor();
  await tap(button("Continue"));
  const letter = main.getByRole("textbox").last();
  const read = async () => {
    await phone.tap(await phone.key("Tap to speak"));
    await say(phone, "hi nora here's my shopping list bananas oat milk thanks elias");
    await phone.tap(await phone.key("Tap again to finish"));
    await main.getByText("Watch as Talvoran").waitFor(TO_SERVER_AND_BACK);
    await expect.poll(() => letter.inputValue()).toContain("Nora");
  };
  await read();
  // Again, and the keyboard stays.
  await tap(button("Back"));
  await expect.poll(() => letter.inputValue()).toBe("");
  expect(await page.locator(".keyboard").getAttribute("data-shown")).toBe("true");
  await read();
  await tap(button("Continue"));

  await heading("Now, Translate").waitFor();
  await tap(button("Continue"));
  await tap(main.getByText("Translation target"));
  await tap(main.getByPlaceholder("Search language"));
  await page.keyboard.type("German");
  await tap(main.getByText("German", { exact: true }).last());
  await tap(button("Continue"));
  await phone.press(await phone.key("Tap to speak"));
  await keyboard.getByText("Release to cancel").waitFor();
  const box = await page.locator(".keyboard").boundingBox();
  if (!box) throw new Error("There is no keyboard.");
  await phone.slide({ x: box.x + box.width / 2 + 100, y: box.y + 60 });
  await phone.lift();
  await say(phone, "i'll be there in about ten minutes");
  await phone.tap(await phone.key("Tap again to finish"));
  await main.getByText("Watch as Talvoran").waitFor(TO_SERVER_AND_BACK);
  await tap(button("Continue"));

  await tap(button("Let's go"));
  // The answers stand in a new order each time.
  const choose = async (answer: string) => {
    await main.getByText(answer).scrollIntoViewIfNeeded();
    await tap(main.getByText(answer));
  };
  await choose("Search engine");
  await tap(button("Continue"));
  await choose("Engineering / Data");
  await tap(button("Start speaking"));
  await main.getByText("Words dictated", { exact: true }).last().waitFor();
  expect(phone.errors.filter((error) => !error.includes("missing_public_key"))).toEqual([]);
});
