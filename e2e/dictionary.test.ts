import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter, getStableCenter } from "./PhoneInBrowser";

it('a late response for the previous word doesn\'t close the newly opened "Add word" dialog', async () => {
  const phone = await openPhone();
  const { mainApp, server } = phone;
  const findText = (text: string) => mainApp.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(findText(text)));
  const enterWord = async (term: string) => {
    await phone.tap(
      await getStableCenter(mainApp.getByRole("button", { name: "Add word" }).first()),
    );
    // The keyboard must open without a tap on the text field.
    await phone.page.locator(".keyboard[data-shown=true]").waitFor();
    await phone.waitForAnimations(".keyboard");
    await mainApp.getByRole("textbox").last().fill(term);
  };
  await phone.page.evaluate(() => window.phone.show("main"));
  server.control.addRule({ path: "/user/dictionary/list", status: 500, body: { message: "Oh" } });
  await tap("Dictionary");
  await findText("Oh").waitFor();
  expect(await findText("No words yet").count()).toBe(0);
  await tap("Home");
  await tap("Dictionary");
  await findText("No words yet").waitFor();

  server.control.addRule({ path: "/user/dictionary/add", delay: 10_000 });
  await enterWord("Morvex");
  const cancelCenter = await getStableCenter(findText("Cancel"));
  await tap("Add word");
  await mainApp.getByRole("progressbar").last().waitFor();
  // "Cancel" must not move. Otherwise, a double tap on "Add word" could hit it.
  expect(await getCenter(findText("Cancel"))).toEqual(cancelCenter);
  await tap("Cancel");
  await findText("Cancel").waitFor({ state: "detached" });
  await enterWord("Talvoran");
  await findText('Added "Morvex"').waitFor();
  await tap("Add word");
  await findText('Added "Talvoran"').waitFor();
});

it("loads the dictionary when the device is back online", async () => {
  const phone = await openPhone({ online: false });
  const { user_id } = phone.server.signIn({ email: "demo@talvoran.example" });
  phone.server.accounts.addWord(user_id, "Quokka");
  const setOnline = (online: boolean) =>
    phone.page.evaluate((online) => window.phone.set({ online }), online);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/dictionary"));
  // Use the last match, because the home screen below shows the same message.
  await phone.mainApp.getByText("Your phone is not connected to the internet.").last().waitFor();
  await setOnline(true);
  await phone.mainApp.getByText("Quokka").waitFor();

  // After a failed refresh, the empty list must still say "No words yet".
  await phone.tap(await getStableCenter(phone.mainApp.getByText("Auto-added")));
  await setOnline(false);
  await phone.drag(await getStableCenter(phone.mainApp.getByText("No words yet")), {
    x: 0,
    y: 300,
  });
  await phone.mainApp.getByRole("alert").last().waitFor();
  await phone.mainApp.getByText("No words yet").waitFor();
});

it("adds a word when the user presses the keyboard's done key, unless the field is empty", async () => {
  const phone = await openPhone();
  const { mainApp } = phone;
  await phone.page.evaluate(() => window.phone.open("talvoran://main/dictionary"));
  await phone.tap(await getStableCenter(mainApp.getByRole("button", { name: "Add word" })));
  const textField = mainApp.getByRole("textbox");
  const pressDone = async () =>
    phone.tap(await getStableCenter(phone.keyboard.getByText("done", { exact: true })));
  await pressDone();
  await phone.page.locator(".keyboard[data-shown=false]").waitFor();
  await phone.tap(await getStableCenter(textField));
  await textField.fill("Quokka");
  await pressDone();
  await textField.waitFor({ state: "detached" });
  await mainApp.getByText("Quokka", { exact: true }).waitFor();
});
