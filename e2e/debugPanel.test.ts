import { expect, it } from "vitest";
import { CONTACT_SHEET_FOLDER } from "./contactSheet/build";
import { getCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";

it("has a panel for developers, which tries the field they write in", async () => {
  const phone = await openPhone({}, { webFolder: CONTACT_SHEET_FOLDER });
  await phone.write("Buy: ");
  const press = async (name: string) => {
    const button = phone.keyboard.getByRole("button", { name, exact: true });
    await button.scrollIntoViewIfNeeded();
    await phone.tap(await getCenter(button));
  };
  const state = () => phone.page.evaluate(() => window.phone.notes.state());
  await press("Debug");
  await press("Insert text");
  const list = "Buy: My shopping list:\n1. Bananas\n2. Oat milk\n3. Dark chocolate";
  await expect.poll(() => phone.text()).toBe(list);
  await press("Move cursor to document start");
  await expect.poll(state).toMatchObject({ selectionEnd: 0 });
  await press("Move cursor to text end");
  await expect.poll(state).toMatchObject({ selectionEnd: list.length });
  await press("Test text functions");
  await press("Replace text");
  await expect.poll(() => phone.text()).toBe("Buy: replace new text");
  await press("Close");
  await phone.keyboard.getByRole("button", { name: "Debug", exact: true }).waitFor();
});
