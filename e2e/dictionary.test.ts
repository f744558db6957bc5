import { expect, it } from "vitest";
import { atRest } from "./PhoneInBrowser";
import { openPhone } from "./phone";

it("claims no empty dictionary without an answer, and leaves the next word alone", async () => {
  const phone = await openPhone();
  const { main, server } = phone;
  const seen = (text: string) => main.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await atRest(seen(text)));
  const write = async (term: string) => {
    await phone.tap(await atRest(main.getByRole("button", { name: "Add word" }).first()));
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

  server.control.addRule({ path: "/user/dictionary/add", delay: 2000 });
  await write("Morvex");
  await tap("Add word");
  await tap("Cancel");
  await seen("Cancel").waitFor({ state: "detached" });
  await write("Talvoran");
  await seen('Added "Morvex"').waitFor();
  await tap("Add word");
  await seen('Added "Talvoran"').waitFor();
});
