import { expect, it } from "vitest";
import { openPhone } from "./phone";

it("is a new phone after a reset, signed in again or a newcomer's", async () => {
  const phone = await openPhone();
  const stored = (key: string) =>
    phone.page.evaluate((key) => window.phone.storage.get(key), key) as Promise<{
      auth?: { refresh_token?: string };
    } | null>;
  const token = async () => (await stored("userInfo"))?.auth?.refresh_token ?? "";
  const before = await token();
  await phone.write("Hello");
  await phone.page.evaluate(() => window.phone.storage.set("left", 1));

  phone.page.once("dialog", (dialog) => dialog.accept());
  const loaded = phone.page.waitForEvent("load");
  await phone.page.getByRole("button", { name: "Erase" }).click();
  await loaded;
  await phone.page.evaluate(() => window.phone.ready);
  expect(await stored("left")).toBeNull();
  expect(await phone.text()).toBe("");
  const { accounts } = phone.server;
  expect(await token()).not.toBe(before);
  expect(accounts.withToken(await token())).toBe(accounts.withToken(before));
  expect(accounts.withToken(before)).not.toBeNull();

  phone.page.once("dialog", (dialog) => dialog.accept());
  const loadedAgain = phone.page.waitForEvent("load");
  await phone.page.getByRole("button", { name: "As new" }).click();
  await loadedAgain;
  await phone.page.evaluate(() => window.phone.ready);
  expect(await stored("userInfo")).toBeNull();
  await phone.write("Hello");
  await phone.page.locator('.plain-keyboard[data-shown="true"]').waitFor();
});
