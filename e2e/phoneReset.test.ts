import { expect, it } from "vitest";
import { openPhone } from "./openPhone";

it("the simulator can be reset to a signed-in demo user or to a new user", async () => {
  const phone = await openPhone();
  const getStoredValue = (key: string) =>
    phone.page.evaluate((key) => window.phone.storage.get(key), key) as Promise<{
      auth?: { refresh_token?: string };
    } | null>;
  const getRefreshToken = async () => (await getStoredValue("userInfo"))?.auth?.refresh_token ?? "";
  const previousToken = await getRefreshToken();
  await phone.openNote("Hello");
  await phone.page.evaluate(() => window.phone.storage.set("left", 1));

  phone.page.once("dialog", (dialog) => dialog.accept());
  const pageLoad = phone.page.waitForEvent("load");
  await phone.page.getByRole("button", { name: "Erase" }).click();
  await pageLoad;
  await phone.page.evaluate(() => window.phone.ready);
  expect(await getStoredValue("left")).toBeNull();
  expect(await phone.getNoteText()).toBe("");
  const { accounts } = phone.server;
  expect(await getRefreshToken()).not.toBe(previousToken);
  expect(accounts.findIdByToken(await getRefreshToken())).toBe(
    accounts.findIdByToken(previousToken),
  );
  expect(accounts.findIdByToken(previousToken)).not.toBeNull();

  phone.page.once("dialog", (dialog) => dialog.accept());
  const secondPageLoad = phone.page.waitForEvent("load");
  await phone.page.getByRole("button", { name: "As new" }).click();
  await secondPageLoad;
  await phone.page.evaluate(() => window.phone.ready);
  expect(await getStoredValue("userInfo")).toBeNull();
  await phone.openNote("Hello");
  await phone.page.locator('.plain-keyboard[data-shown="true"]').waitFor();
});
