import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { unzipSync } from "fflate";
import { expect, it, onTestFinished } from "vitest";
import { Sqlite } from "../server/Sqlite";
import { startTalvoranServer, type TalvoranServer } from "../server/startTalvoranServer";
import { getContentWidth } from "./getContentWidth";
import { openPhone } from "./openPhone";
import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";

/** Starts two development servers that share their accounts. */
async function startServers() {
  const dataFolder = mkdtempSync(join(tmpdir(), "accounts-"));
  const servers = [
    await startTalvoranServer({ dataFolder }),
    await startTalvoranServer({ dataFolder }),
  ];
  onTestFinished(async () => {
    // The test may already have closed one of the servers.
    for (const server of servers) await server.close().catch(() => {});
    rmSync(dataFolder, { recursive: true, force: true });
  });
  return servers as [(typeof servers)[0], (typeof servers)[0]];
}

/** Signs in a staff member on the phone, and opens the main app. */
async function signInAsStaff({ page }: PhoneInBrowser, server: TalvoranServer) {
  const { link: _, ...auth } = server.signIn({ email: "ada@morvex.local" });
  await page.evaluate(
    async ({ auth, url }) => {
      const { user_id, email } = auth;
      await window.phone.storage.set("TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST", url);
      await window.phone.storage.set("userInfo", { auth, user_id, email });
      window.phone.restart("keyboard");
      window.phone.show("main");
      window.phone.restart("main");
    },
    { auth, url: server.url },
  );
  return auth;
}

it("the keyboard connects to the server that was set on the main app's Debug screen", async () => {
  const [firstServer, secondServer] = await startServers();
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await signInAsStaff(phone, firstServer);
  const findText = (text: string) => phone.mainApp.getByText(text, { exact: true }).last();
  const tap = async (text: string) => {
    await findText(text).scrollIntoViewIfNeeded();
    await phone.tap(await getStableCenter(findText(text)));
  };
  await tap("Account");
  await tap("Debug");

  const setHost = async (host: string) => {
    await tap("Custom host");
    await phone.mainApp.locator("input").last().fill(host);
    await tap("Save");
    await findText("Cancel").waitFor({ state: "detached" });
  };
  await setHost(secondServer.url);
  // Close the first server, so that only the second one can respond.
  await firstServer.close();
  await phone.openNote();
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, "thank you very much");
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  await expect.poll(() => phone.getNoteText(), { timeout: 10_000 }).toBe("Thank you very much.");
  await phone.page.evaluate(() => window.phone.show("main"));
  await setHost("");
  await findText("http://127.0.0.1:4600").waitFor();

  await tap("Test important notification");
  await tap("Preview");
  await phone.tap(await getStableCenter(phone.keyboard.getByText("Update now", { exact: true })));
  const readLog = () => phone.page.evaluate(() => JSON.stringify(window.phone.log()));
  await expect.poll(readLog).toContain("http://127.0.0.1:4600/downloads");
});

it("exported debug files contain the user's dictations, but no tokens or other users' data", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  const { access_token, refresh_token } = await signInAsStaff(phone, phone.server);
  const findText = (text: string) => phone.mainApp.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(findText(text)));
  await phone.openNote();
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, "thank you very much");
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  await expect.poll(() => phone.getNoteText(), { timeout: 10_000 }).toBe("Thank you very much.");

  addDictationOfOtherUser(phone.dataPath, "Words of another user.");

  await phone.page.evaluate(() => window.phone.show("main"));
  await tap("History");
  await phone.drag(await getStableCenter(findText("Thank you very much.")), { x: -150, y: 0 });
  await tap("More");
  await tap("Share debug file(debug option)");
  await phone.page.getByRole("link", { name: "Download" }).waitFor();
  await phone.page.getByRole("button", { name: "Close" }).click();
  await tap("Account");
  await tap("Debug");
  const shareSheet = phone.page.locator(".share-sheet");
  const shareFile = async (row: string) => {
    await findText(row).scrollIntoViewIfNeeded();
    await tap(row);
    await shareSheet.getByRole("link", { name: "Download" }).waitFor();
    const name = await shareSheet.getByRole("link").getAttribute("download");
    await shareSheet.getByRole("button", { name: "Close" }).click();
    return name;
  };
  expect(await shareFile("Share audio")).toMatch(/^Talvoran-audio-/);
  expect(await shareFile("Share database")).toBe("talvoranDB.db");
  // The dialog opens under the user's finger. Its first text field must get the focus, not the one
  // under the finger.
  await findText("Keyboard return type").scrollIntoViewIfNeeded();
  await tap("Keyboard return type");
  await phone.waitForAnimations(".keyboard");
  const focusedInput = phone.mainApp.locator("input:focus");
  expect(await focusedInput.getAttribute("placeholder")).toBe("done");
  await phone.page.evaluate(() => window.phone.back());
  await phone.page.evaluate(() => window.phone.back());
  await focusedInput.waitFor({ state: "detached" });

  // Creating 10,000 copies takes a while, so the user can cancel it.
  await findText("Generator test record").scrollIntoViewIfNeeded();
  await tap("Generator test record");
  await phone.mainApp.getByText("/10000)").waitFor();
  await tap("Cancel");
  await phone.mainApp.getByText(/^Successfully created \d+ copies/).waitFor();

  await findText("Show user info").scrollIntoViewIfNeeded();
  await tap("Show user info");
  await tap("Copy");
  await findText("Copied").waitFor();

  const readPhoneFile = (...path: string[]) => readFileSync(join(phone.dataPath, ...path));
  const archive = unzipSync(readPhoneFile("temporary", "share_temp.zip"));
  const sharedFiles: Record<string, Uint8Array> = {
    ...archive,
    log: readPhoneFile("caches", "recording_log.log"),
    database: readPhoneFile("temporary", "talvoranDB.db"),
    account: Buffer.from(await phone.page.evaluate(() => navigator.clipboard.readText())),
  };
  // The shared files must contain what developers need for debugging.
  const archivedNames = Object.keys(archive).join();
  expect(archivedNames).toMatch(/record_audio\.ogg/);
  expect(archivedNames).toMatch(/recording_log\.log/);
  const includesText = (name: string, text: string) =>
    Buffer.from(sharedFiles[name] ?? []).includes(text);
  expect(includesText("log", "MicrophoneRecorder")).toBe(true);
  expect(includesText("debug_info.json", "thank you very much")).toBe(true);
  expect(includesText("database", "Thank you very much.")).toBe(true);
  expect(includesText("database", "Words of another user.")).toBe(false);
  expect(includesText("account", "created_at")).toBe(true);
  for (const name of Object.keys(sharedFiles)) {
    expect(includesText(name, access_token) || includesText(name, refresh_token), name).toBe(false);
  }
});

/**
 * Adds a dictation of another user, who has signed out. It is the newest dictation on the phone.
 */
function addDictationOfOtherUser(folder: string, text: string): void {
  const recordingFolder = join(folder, "documents/audio/99999999999999");
  const path = join(recordingFolder, "record_audio.ogg");
  mkdirSync(recordingFolder);
  writeFileSync(path, text);
  const database = new Sqlite(join(folder, "documents/talvoranDB.db"));
  const columns = "id, user_id, status, audio_local_path, refined_text, created_at";
  database
    .prepare(`INSERT INTO VoiceHistoryTable (${columns}) VALUES ('1', '1', 'transcript', ?, ?, ?)`)
    .run(path, text, Date.now());
  database.close();
}

/**
 * Debug screen rows that open a dialog, each with its screenshot name and whether the dialog opens
 * the keyboard.
 */
const DIALOGS: [row: string, name: string, hasKeyboard: boolean][] = [
  ["Microphone latency test", "microphone", false],
  ["Custom host", "host", true],
  ["Max queue size", "queue", true],
  ["Test important notification", "notice", true],
  ["Keyboard type", "keyboard-type", true],
  ["Keyboard return type", "return-type", true],
];

it("the Debug screen and its dialogs fit on a screen that is 360 points wide", async () => {
  const screenshotFolder = ".build/pictures";
  mkdirSync(screenshotFolder, { recursive: true });
  const phone = await openPhone({ screen: { width: 360, height: 2600 } });
  const { page, mainApp } = phone;
  const tap = async (text: string) => {
    const textElement = mainApp.getByText(text, { exact: true }).last();
    await textElement.waitFor();
    await textElement.scrollIntoViewIfNeeded();
    await phone.tap(await getStableCenter(textElement));
  };
  const takeScreenshot = async (name: string) => {
    await expect.poll(() => getContentWidth(phone), { message: name }).toBeLessThanOrEqual(360);
    const path = `${screenshotFolder}/debug-${name}.png`;
    await page.locator(".phone").screenshot({ path, animations: "disabled" });
  };
  const goBack = () => page.evaluate(() => window.phone.back());
  const openDebug = async () => {
    await tap("Account");
    await tap("Debug");
    await getStableCenter(mainApp.getByText("Onboarding", { exact: true }));
  };

  // Make the phone taller than any real device, to fit the whole debug screen into the screenshot.
  await page.setViewportSize({ width: 1000, height: 2800 });
  await signInAsStaff(phone, phone.server);
  await openDebug();
  await takeScreenshot("page");

  await page.evaluate(() => {
    window.phone.set({ screen: { height: 740 } });
    return window.phone.restart("main");
  });
  await openDebug();
  const dialog = mainApp.getByRole("alertdialog");
  for (const [row, screenshotName, hasKeyboard] of DIALOGS) {
    await tap(row);
    await dialog.waitFor();
    await phone.waitForAnimations(".keyboard");
    await getStableCenter(dialog);
    const dialogBounds = await dialog.boundingBox();
    const keyboardBounds = await page.locator(".keyboard").boundingBox();
    if (hasKeyboard && dialogBounds && keyboardBounds)
      expect(dialogBounds.y + dialogBounds.height).toBeLessThan(keyboardBounds.y);
    await takeScreenshot(screenshotName);
    if (hasKeyboard) await goBack();
    await goBack();
    await dialog.waitFor({ state: "detached" });
  }
});
