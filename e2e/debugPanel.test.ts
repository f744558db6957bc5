import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter } from "./PhoneInBrowser";
import { TEST_PAGES_BUILD_FOLDER } from "./testPages/build";

it("the buttons in the keyboard's debug panel edit the host app's text and move the cursor", async () => {
  const phone = await openPhone({}, { webBuildFolder: TEST_PAGES_BUILD_FOLDER });
  await phone.openNote("Buy: ");
  const tapButton = async (name: string) => {
    const button = phone.keyboard.getByRole("button", { name, exact: true });
    await button.scrollIntoViewIfNeeded();
    await phone.tap(await getCenter(button));
  };
  const getNoteState = () => phone.page.evaluate(() => window.phone.notes.state());
  await tapButton("Debug");
  await tapButton("Insert text");
  const shoppingList = "Buy: My shopping list:\n1. Bananas\n2. Oat milk\n3. Dark chocolate";
  await expect.poll(() => phone.getNoteText()).toBe(shoppingList);
  await tapButton("Move cursor to document start");
  await expect.poll(getNoteState).toMatchObject({ selectionEnd: 0 });
  await tapButton("Move cursor to text end");
  await expect.poll(getNoteState).toMatchObject({ selectionEnd: shoppingList.length });
  await tapButton("Test text functions");
  await tapButton("Replace text");
  await expect.poll(() => phone.getNoteText()).toBe("Buy: replace new text");
  await tapButton("Close");
  await phone.keyboard.getByRole("button", { name: "Debug", exact: true }).waitFor();
});
