import { expect, it } from "vitest";
import { getCenter, getStableCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";

it("claims no empty dictionary without an answer, and leaves the next word alone", async () => {
  const phone = await openPhone();
  const { main, server } = phone;
  const seen = (text: string) => main.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(seen(text)));
  const write = async (term: string) => {
    await phone.tap(await getStableCenter(main.getByRole("button", { name: "Add word" }).first()));
    // Nobody has to tap the field first.
    await phone.page.locator(".keyboard[data-shown=true]").waitFor();
    await phone.settled(".keyboard");
    await main.getByRole("textbox").last().fill(term);
  };
  await phone.page.evaluate(() => window.phone.show("main"));
  server.control.addRule({ path: "/user/dictionary/list", status: 500, body: { message: "Oh" } });
  await tap("Dictionary");
  await seen("Oh").waitFor();
  expect(await seen("No words yet").count()).toBe(0);
  await tap("Home");
  await tap("Dictionary");
  await seen("No words yet").waitFor();

  server.control.addRule({ path: "/user/dictionary/add", delay: 10_000 });
  await write("Morvex");
  const cancel = await getStableCenter(seen("Cancel"));
  await tap("Add word");
  await main.getByRole("progressbar").last().waitFor();
  // It does not slide under a finger that taps once more.
  expect(await getCenter(seen("Cancel"))).toEqual(cancel);
  await tap("Cancel");
  await seen("Cancel").waitFor({ state: "detached" });
  await write("Talvoran");
  await seen('Added "Morvex"').waitFor();
  await tap("Add word");
  await seen('Added "Talvoran"').waitFor();
});

it("says why there are no words yet, and has them with the network", async () => {
  const phone = await openPhone({ online: false });
  const { user_id } = phone.server.signIn({ email: "demo@talvoran.example" });
  phone.server.accounts.addWord(user_id, "Quokka");
  const have = (online: boolean) =>
    phone.page.evaluate((online) => window.phone.set({ online }), online);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/dictionary"));
  // Home, behind it, says so too.
  await phone.main.getByText("Your phone is not connected to the internet.").last().waitFor();
  await have(true);
  await phone.main.getByText("Quokka").waitFor();

  // What is known stays so, whatever becomes of the next answer.
  await phone.tap(await getStableCenter(phone.main.getByText("Auto-added")));
  await have(false);
  await phone.pull(await getStableCenter(phone.main.getByText("No words yet")), { x: 0, y: 300 });
  await phone.main.getByRole("alert").last().waitFor();
  await phone.main.getByText("No words yet").waitFor();
});
