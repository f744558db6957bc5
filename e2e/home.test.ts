import { expect, it } from "vitest";
import { DataFolder } from "../phone/process/DataFolder";
import { openPhone } from "./openPhone";
import { getStableCenter } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";

it("the keyboard uses the interface and translation languages selected in the main app", async () => {
  const phone = await openPhone({
    ...COMPUTER_MICROPHONE_OFF,
    permissions: { microphone: "denied" },
    keyboardEnabled: false,
    keyboardActive: false,
  });
  const findText = (text: string) => phone.mainApp.getByText(text, { exact: true }).last();
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.tap(await getStableCenter(findText("Allow Microphone")));
  await phone.page.getByRole("button", { name: "While using the app" }).click();
  await findText("Enable Talvoran Keyboard").waitFor();
  // Simulate a user who enables the keyboard in Android's settings while the main app is in the
  // background.
  await phone.page.evaluate(() => {
    window.phone.show("notes");
    window.phone.set({ keyboardEnabled: true, keyboardActive: true });
    window.phone.show("main");
  });
  await findText("Words dictated").waitFor();

  const chooseLanguage = async (path: string, searchTerm: string, language: string) => {
    await phone.page.evaluate((path) => window.phone.open(`talvoran://${path}`), path);
    const searchField = phone.mainApp.locator("input").last();
    await searchField.tap();
    await searchField.fill(searchTerm);
    await phone.mainApp.getByText(language, { exact: true }).first().tap();
    await searchField.waitFor({ state: "detached" });
  };
  await chooseLanguage("interface-language", "germ", "Deutsch");
  await chooseLanguage("translation-language", "japan", "日本語");
  await phone.openNote();
  const voiceButtonCenter = await phone.getKeyCenter("Tippen, um zu sprechen");
  await phone.touchDown(voiceButtonCenter);
  await phone.keyboard.getByText("Übersetzen", { exact: true }).first().waitFor();
  await phone.touchMove({ x: voiceButtonCenter.x + 100, y: voiceButtonCenter.y - 80 });
  await phone.touchUp();
  await playSpeech(phone, "where is the station");
  await phone.tap(await phone.getKeyCenter("Nochmals tippen, um zu beenden"));
  await expect.poll(() => phone.getNoteText(), { timeout: 10_000 }).toBe("駅はどこですか。");
});

it("closing the release notes changes only the last-seen version in the settings", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF, {
    appSettings: { historyDurationSeconds: 0, releaseNotesShownVersions: { "1.0.0": true } },
  });
  const readAppSettings = () => new DataFolder(phone.dataPath).get("local", "app-settings");
  const initialSettings = readAppSettings();
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.tap(await getStableCenter(phone.mainApp.getByText("Got it", { exact: true })));
  await expect.poll(readAppSettings).toMatchObject({
    ...Object(initialSettings),
    releaseNotesShownVersions: { "1.0.0": true, "1.10.0": true },
  });
});

it("loads the usage statistics when the device is back online", async () => {
  const phone = await openPhone({ online: false });
  const { user_id } = phone.server.signIn({ email: "demo@talvoran.example" });
  const usage = { total_words: 90, total_audio_seconds: 38, mins_saved: 1, avg_wpm: 142 };
  phone.server.accounts.setUsage(user_id, usage);
  const countUsageRequests = () =>
    phone.page.evaluate(() => JSON.stringify(window.phone.log()).split("usage_stats").length);
  const initialCount = await countUsageRequests();
  await phone.page.evaluate(() => window.phone.show("main"));
  await expect.poll(countUsageRequests).toBeGreaterThan(initialCount);
  await phone.mainApp.getByText("No Internet Connection").waitFor();
  await phone.page.evaluate(() => window.phone.set({ online: true }));
  await phone.mainApp.getByText("142", { exact: true }).waitFor();
});

it("the user can dismiss the notification guide even if the storage is full", async () => {
  const phone = await openPhone(
    { permissions: { notifications: "denied" } },
    { appSettings: { hasShowNotificationAlert: false } },
  );
  await phone.page.evaluate(() => window.phone.show("main"));
  const dismissButton = phone.mainApp.getByRole("button", { name: "Maybe later" });
  const dismissButtonCenter = await getStableCenter(dismissButton);
  await phone.page.evaluate(() => window.phone.set({ diskSize: 0 }));
  await phone.tap(dismissButtonCenter);
  await dismissButton.waitFor({ state: "detached", timeout: 10_000 });
});
