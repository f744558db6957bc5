import { mkdirSync, rmdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import type { UserInfo } from "../src/foundation/native/stored/UserInfo";
import { getStableCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";

const OWNER = "demo@talvoran.example";
const GUEST = "grace@example.com";

it("two people dictate into one note, and each finds only what is theirs", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  const { page, main, server } = phone;
  server.signIn({
    email: GUEST,
    user: { onboarding: { android: { completed: true } } },
    surveys: 1,
  });
  const wordsOf = (email: string) =>
    server.accounts.usage(server.accounts.find(email) ?? "").total_words;

  const dictate = async (text: string, note: string) => {
    await phone.write(await phone.text());
    await phone.tap(await phone.key("Tap to speak"));
    await playSpeech(phone, text);
    await phone.tap(await phone.key("Tap again to finish"));
    await expect.poll(() => phone.text(), { timeout: 20_000 }).toBe(note);
  };
  const button = (name: string) => main.getByRole("button", { name, exact: true }).last();
  const becomes = async (email: string) => {
    await page.evaluate(() => {
      window.phone.show("main");
      window.phone.open("talvoran://account-settings");
    });
    await phone.tap(await getStableCenter(button("Sign out")));
    await main.getByRole("heading", { name: "Sign out" }).waitFor();
    await phone.tap(await getStableCenter(button("Sign out")));
    await phone.signIn(email);
    await main.getByText("Words dictated", { exact: true }).last().waitFor();
  };
  const history = () => page.evaluate(() => window.phone.open("talvoran://main/history"));

  await dictate("where is the station", "Where is the station?");
  await becomes(GUEST);
  await dictate("see you tomorrow", "Where is the station? See you tomorrow.");
  expect([wordsOf(OWNER), wordsOf(GUEST)]).toEqual([4, 3]);

  await becomes(OWNER);
  const record = await page.evaluate(() => window.phone.storage.get("userInfo"));
  expect((record as UserInfo).translation_settings).toEqual({ target_languages: ["de"] });
  await history();
  await main.getByText("Where is the station?").last().waitFor();
  expect(await main.getByText("See you tomorrow.").count()).toBe(0);
  expect(phone.errors).toEqual([]);
});

it("stays on the sign-out page and shows an error when the user record can't be removed", async () => {
  const phone = await openPhone();
  const { page, main } = phone;
  await page.evaluate(() => {
    window.phone.show("main");
    window.phone.open("talvoran://account-settings");
  });
  const signOut = async () =>
    phone.tap(
      await getStableCenter(main.getByRole("button", { name: "Sign out", exact: true }).last()),
    );
  await signOut();
  await main.getByRole("heading", { name: "Sign out" }).waitFor();
  // A file can be removed, a folder in its place can't.
  const record = join(phone.folder, "storage/shared/userInfo.json");
  rmSync(record);
  mkdirSync(record);
  await signOut();
  await main.getByText("Something went wrong, please try again.").waitFor();
  expect(await main.getByText("Continue with email").count()).toBe(0);

  rmdirSync(record);
  await signOut();
  await main.getByText("Continue with email").waitFor();
});
