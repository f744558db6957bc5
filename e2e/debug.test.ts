import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { unzipSync } from "fflate";
import { expect, it, onTestFinished } from "vitest";
import { Sqlite } from "../server/Sqlite";
import { startTalvoranServer, type TalvoranServer } from "../server/startTalvoranServer";
import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";
import { widest } from "./widest";

/** Two servers for the same accounts. */
async function startServers() {
  const folder = mkdtempSync(join(tmpdir(), "accounts-"));
  const servers = [await startTalvoranServer({ folder }), await startTalvoranServer({ folder })];
  onTestFinished(async () => {
    // One of them may be closed by then.
    for (const server of servers) await server.close().catch(() => {});
    rmSync(folder, { recursive: true, force: true });
  });
  return servers as [(typeof servers)[0], (typeof servers)[0]];
}

/** Somebody of the staff has the phone, and looks at the main app. */
async function signInStaff({ page }: PhoneInBrowser, server: TalvoranServer) {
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

it("lets staff point the keyboard at another server, and send it a notice", async () => {
  const [first, second] = await startServers();
  const phone = await openPhone(SILENT_MICROPHONE);
  await signInStaff(phone, first);
  const seen = (text: string) => phone.main.getByText(text, { exact: true }).last();
  const tap = async (text: string) => {
    await seen(text).scrollIntoViewIfNeeded();
    await phone.tap(await getStableCenter(seen(text)));
  };
  await tap("Account");
  await tap("Debug");

  const setHost = async (host: string) => {
    await tap("Custom host");
    await phone.main.locator("input").last().fill(host);
    await tap("Save");
    await seen("Cancel").waitFor({ state: "detached" });
  };
  await setHost(second.url);
  // Whatever is answered from here on, the other one has answered.
  await first.close();
  await phone.write();
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, "thank you very much");
  await phone.tap(await phone.key("Tap again to finish"));
  await expect.poll(() => phone.text(), { timeout: 10_000 }).toBe("Thank you very much.");
  await phone.page.evaluate(() => window.phone.show("main"));
  await setHost("");
  await seen("http://127.0.0.1:4600").waitFor();

  await tap("Test important notification");
  await tap("Preview");
  await phone.tap(await getStableCenter(phone.keyboard.getByText("Update now", { exact: true })));
  const opened = () => phone.page.evaluate(() => JSON.stringify(window.phone.log()));
  await expect.poll(opened).toContain("http://127.0.0.1:4600/downloads");
});

it("hands on what happened on a phone, and nothing that signs anybody in", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  const { access_token, refresh_token } = await signInStaff(phone, phone.server);
  const seen = (text: string) => phone.main.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(seen(text)));
  await phone.write();
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, "thank you very much");
  await phone.tap(await phone.key("Tap again to finish"));
  await expect.poll(() => phone.text(), { timeout: 10_000 }).toBe("Thank you very much.");

  leaveDictation(phone.folder, "Words of another user.");

  await phone.page.evaluate(() => window.phone.show("main"));
  await tap("History");
  await phone.pull(await getStableCenter(seen("Thank you very much.")), { x: -150, y: 0 });
  await tap("More");
  await tap("Share debug file(debug option)");
  await phone.page.getByRole("link", { name: "Download" }).waitFor();
  await phone.page.getByRole("button", { name: "Close" }).click();
  await tap("Account");
  await tap("Debug");
  const sheet = phone.page.locator(".share-sheet");
  const share = async (row: string) => {
    await seen(row).scrollIntoViewIfNeeded();
    await tap(row);
    await sheet.getByRole("link", { name: "Download" }).waitFor();
    const name = await sheet.getByRole("link").getAttribute("download");
    await sheet.getByRole("button", { name: "Close" }).click();
    return name;
  };
  expect(await share("Share audio")).toMatch(/^Talvoran-audio-/);
  expect(await share("Share database")).toBe("talvoranDB.db");
  // The dialog comes up under the finger, and its first field is the one to try.
  await seen("Keyboard return type").scrollIntoViewIfNeeded();
  await tap("Keyboard return type");
  await phone.settled(".keyboard");
  const inFocus = phone.main.locator("input:focus");
  expect(await inFocus.getAttribute("placeholder")).toBe("done");
  await phone.page.evaluate(() => window.phone.back());
  await phone.page.evaluate(() => window.phone.back());
  await inFocus.waitFor({ state: "detached" });

  // Thousands of copies, and a way out.
  await seen("Generator test record").scrollIntoViewIfNeeded();
  await tap("Generator test record");
  await phone.main.getByText("/10000)").waitFor();
  await tap("Cancel");
  await phone.main.getByText(/^Successfully created \d+ copies/).waitFor();

  await seen("Show user info").scrollIntoViewIfNeeded();
  await tap("Show user info");
  await tap("Copy");
  await seen("Copied").waitFor();

  const file = (...path: string[]) => readFileSync(join(phone.folder, ...path));
  const archive = unzipSync(file("temporary", "share_temp.zip"));
  const handedOn: Record<string, Uint8Array> = {
    ...archive,
    log: file("caches", "recording_log.log"),
    database: file("temporary", "talvoranDB.db"),
    account: Buffer.from(await phone.page.evaluate(() => navigator.clipboard.readText())),
  };
  // What it is good for stands in it.
  const names = Object.keys(archive).join();
  expect(names).toMatch(/record_audio\.ogg/);
  expect(names).toMatch(/recording_log\.log/);
  const has = (name: string, text: string) => Buffer.from(handedOn[name] ?? []).includes(text);
  expect(has("log", "MicrophoneRecorder")).toBe(true);
  expect(has("debug_info.json", "thank you very much")).toBe(true);
  expect(has("database", "Thank you very much.")).toBe(true);
  expect(has("database", "Words of another user.")).toBe(false);
  expect(has("account", "created_at")).toBe(true);
  for (const name of Object.keys(handedOn)) {
    expect(has(name, access_token) || has(name, refresh_token), name).toBe(false);
  }
});

/** The newest dictation on the phone is that of a user who has signed out. */
function leaveDictation(folder: string, text: string): void {
  const recording = join(folder, "documents/audio/99999999999999");
  const path = join(recording, "record_audio.ogg");
  mkdirSync(recording);
  writeFileSync(path, text);
  const database = new Sqlite(join(folder, "documents/talvoranDB.db"));
  const columns = "id, user_id, status, audio_local_path, refined_text, created_at";
  database
    .prepare(`INSERT INTO VoiceHistoryTable (${columns}) VALUES ('1', '1', 'transcript', ?, ?, ?)`)
    .run(path, text, Date.now());
  database.close();
}

/** What each row opens, and whether that brings the keyboard. */
const DIALOGS: [row: string, name: string, hasKeyboard: boolean][] = [
  ["Microphone latency test", "microphone", false],
  ["Custom host", "host", true],
  ["Max queue size", "queue", true],
  ["Test important notification", "notice", true],
  ["Keyboard type", "keyboard-type", true],
  ["Keyboard return type", "return-type", true],
];

it("has everything in reach on a phone of 360 points", async () => {
  const pictures = ".build/pictures";
  mkdirSync(pictures, { recursive: true });
  const phone = await openPhone({ screen: { width: 360, height: 2600 } });
  const { page, main } = phone;
  const tap = async (text: string) => {
    const seen = main.getByText(text, { exact: true }).last();
    await seen.waitFor();
    await seen.scrollIntoViewIfNeeded();
    await phone.tap(await getStableCenter(seen));
  };
  const picture = async (name: string) => {
    await expect.poll(() => widest(phone), { message: name }).toBeLessThanOrEqual(360);
    const path = `${pictures}/debug-${name}.png`;
    await page.locator(".phone").screenshot({ path, animations: "disabled" });
  };
  const back = () => page.evaluate(() => window.phone.back());
  const openDebug = async () => {
    await tap("Account");
    await tap("Debug");
    await getStableCenter(main.getByText("Onboarding", { exact: true }));
  };

  // The whole page, as nobody's phone shows it.
  await page.setViewportSize({ width: 1000, height: 2800 });
  await signInStaff(phone, phone.server);
  await openDebug();
  await picture("page");

  await page.evaluate(() => {
    window.phone.set({ screen: { height: 740 } });
    return window.phone.restart("main");
  });
  await openDebug();
  const dialog = main.getByRole("alertdialog");
  for (const [row, name, hasKeyboard] of DIALOGS) {
    await tap(row);
    await dialog.waitFor();
    await phone.settled(".keyboard");
    await getStableCenter(dialog);
    const box = await dialog.boundingBox();
    const keyboard = await page.locator(".keyboard").boundingBox();
    if (hasKeyboard && box && keyboard) expect(box.y + box.height).toBeLessThan(keyboard.y);
    await picture(name);
    if (hasKeyboard) await back();
    await back();
    await dialog.waitFor({ state: "detached" });
  }
});
