import { expect, it } from "vitest";
import { DataFolder } from "../phone/process/DataFolder";
import { getStableCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";

it("mends what an update has switched off, and speaks the languages that are chosen", async () => {
  const phone = await openPhone({
    ...SILENT_MICROPHONE,
    permissions: { microphone: "denied" },
    keyboardEnabled: false,
    keyboardActive: false,
  });
  const seen = (text: string) => phone.main.getByText(text, { exact: true }).last();
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.tap(await getStableCenter(seen("Allow Microphone")));
  await phone.page.getByRole("button", { name: "While using the app" }).click();
  await seen("Enable Talvoran Keyboard").waitFor();
  // In the phone's own settings, with the app behind them.
  await phone.page.evaluate(() => {
    window.phone.show("notes");
    window.phone.set({ keyboardEnabled: true, keyboardActive: true });
    window.phone.show("main");
  });
  await seen("Words dictated").waitFor();

  const choose = async (page: string, search: string, language: string) => {
    await phone.page.evaluate((page) => window.phone.open(`talvoran://${page}`), page);
    const field = phone.main.locator("input").last();
    await field.tap();
    await field.fill(search);
    await phone.main.getByText(language, { exact: true }).first().tap();
    await field.waitFor({ state: "detached" });
  };
  await choose("interface-language", "germ", "Deutsch");
  await choose("translation-language", "japan", "日本語");
  await phone.write();
  const button = await phone.key("Tippen, um zu sprechen");
  await phone.press(button);
  await phone.keyboard.getByText("Übersetzen", { exact: true }).first().waitFor();
  await phone.slide({ x: button.x + 100, y: button.y - 80 });
  await phone.lift();
  await playSpeech(phone, "where is the station");
  await phone.tap(await phone.key("Nochmals tippen, um zu beenden"));
  await expect.poll(() => phone.text(), { timeout: 10_000 }).toBe("駅はどこですか。");
});

it("keeps all that was chosen when the notes of a new version are closed", async () => {
  const phone = await openPhone(SILENT_MICROPHONE, {
    appSettings: { historyDurationSeconds: 0, releaseNotesShownVersions: { "1.0.0": true } },
  });
  const stored = () => new DataFolder(phone.folder).get("local", "app-settings");
  const chosen = stored();
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.tap(await getStableCenter(phone.main.getByText("Got it", { exact: true })));
  await expect.poll(stored).toMatchObject({
    ...Object(chosen),
    releaseNotesShownVersions: { "1.0.0": true, "1.10.0": true },
  });
});

it("counts what was dictated elsewhere once the network is back", async () => {
  const phone = await openPhone({ online: false });
  const { user_id } = phone.server.signIn({ email: "demo@talvoran.example" });
  const usage = { total_words: 90, total_audio_seconds: 38, mins_saved: 1, avg_wpm: 142 };
  phone.server.accounts.setUsage(user_id, usage);
  const requests = () =>
    phone.page.evaluate(() => JSON.stringify(window.phone.log()).split("usage_stats").length);
  const before = await requests();
  await phone.page.evaluate(() => window.phone.show("main"));
  await expect.poll(requests).toBeGreaterThan(before);
  await phone.main.getByText("No Internet Connection").waitFor();
  await phone.page.evaluate(() => window.phone.set({ online: true }));
  await phone.main.getByText("142", { exact: true }).waitFor();
});
