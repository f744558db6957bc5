import { mkdirSync, rmdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import type { UserInfo } from "../src/foundation/native/stored/UserInfo";
import { openPhone } from "./openPhone";
import { getStableCenter } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";

const OWNER_EMAIL = "demo@talvoran.example";
const GUEST_EMAIL = "grace@example.com";

it("two users of the same phone don't see each other's dictations in the history", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  const { page, mainApp, server } = phone;
  server.signIn({
    email: GUEST_EMAIL,
    user: { onboarding: { android: { completed: true } } },
    surveys: 1,
  });
  const getWordCount = (email: string) =>
    server.accounts.getUsage(server.accounts.findIdByEmail(email) ?? "").total_words;

  const dictate = async (text: string, expectedNote: string) => {
    await phone.openNote(await phone.getNoteText());
    await phone.tap(await phone.getKeyCenter("Tap to speak"));
    await playSpeech(phone, text);
    await phone.tap(await phone.getKeyCenter("Tap again to finish"));
    await expect.poll(() => phone.getNoteText(), { timeout: 20_000 }).toBe(expectedNote);
  };
  const findButton = (name: string) => mainApp.getByRole("button", { name, exact: true }).last();
  const switchUser = async (email: string) => {
    await page.evaluate(() => {
      window.phone.show("main");
      window.phone.open("talvoran://account-settings");
    });
    await phone.tap(await getStableCenter(findButton("Sign out")));
    await mainApp.getByRole("heading", { name: "Sign out" }).waitFor();
    await phone.tap(await getStableCenter(findButton("Sign out")));
    await phone.signIn(email);
    await mainApp.getByText("Words dictated", { exact: true }).last().waitFor();
  };
  const openHistory = () => page.evaluate(() => window.phone.open("talvoran://main/history"));

  await dictate("where is the station", "Where is the station?");
  await switchUser(GUEST_EMAIL);
  await dictate("see you tomorrow", "Where is the station? See you tomorrow.");
  expect([getWordCount(OWNER_EMAIL), getWordCount(GUEST_EMAIL)]).toEqual([4, 3]);

  await switchUser(OWNER_EMAIL);
  const userInfo = await page.evaluate(() => window.phone.storage.get("userInfo"));
  expect((userInfo as UserInfo).translation_settings).toEqual({ target_languages: ["de"] });
  await openHistory();
  await mainApp.getByText("Where is the station?").last().waitFor();
  expect(await mainApp.getByText("See you tomorrow.").count()).toBe(0);
  expect(phone.errors).toEqual([]);
});

it("shows an error and stays on the sign-out screen if the stored account data can't be deleted", async () => {
  const phone = await openPhone();
  const { page, mainApp } = phone;
  await page.evaluate(() => {
    window.phone.show("main");
    window.phone.open("talvoran://account-settings");
  });
  const tapSignOut = async () =>
    phone.tap(
      await getStableCenter(mainApp.getByRole("button", { name: "Sign out", exact: true }).last()),
    );
  await tapSignOut();
  await mainApp.getByRole("heading", { name: "Sign out" }).waitFor();
  // Replace the file with a folder, so that the app can't delete it.
  const userInfoPath = join(phone.dataPath, "storage/shared/userInfo.json");
  rmSync(userInfoPath);
  mkdirSync(userInfoPath);
  await tapSignOut();
  await mainApp.getByText("Something went wrong, please try again.").waitFor();
  expect(await mainApp.getByText("Continue with email").count()).toBe(0);

  rmdirSync(userInfoPath);
  await tapSignOut();
  await mainApp.getByText("Continue with email").waitFor();
});
