import { execFileSync } from "node:child_process";
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { Sqlite } from "../server/Sqlite";
import { fillHistory } from "./fillHistory";
import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";

const TO_SERVER_AND_BACK = { timeout: 20_000 };

async function dictate(phone: PhoneInBrowser, text: string): Promise<void> {
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, text);
  await phone.tap(await phone.key("Tap again to finish"));
}

it("brings a lost sentence back, hands it on, and forgets when told to", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  const seen = (text: string) => phone.main.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(seen(text)));
  const { control } = phone.server;

  control.addRule({ path: "/ws/rt_voice_flow", at: "result", drop: true });
  control.addRule({ path: "/ai/voice_flow", drop: true });
  await phone.write();
  await dictate(phone, "where is the station");
  await phone.keyboard.getByText("Retry").waitFor(TO_SERVER_AND_BACK);
  control.reset();

  await phone.page.evaluate(() => window.phone.show("main"));
  await tap("History");
  await seen("Your transcription was interrupted.").waitFor();
  await tap("Retry");
  await seen("Where is the station?").waitFor(TO_SERVER_AND_BACK);
  await tap("Where is the station?");
  await seen("Copied").waitFor();
  await phone.write();
  await phone.page.keyboard.press("Control+V");
  await expect.poll(() => phone.text()).toBe("Where is the station?");

  await dictate(phone, "see you tomorrow");
  await expect
    .poll(() => phone.text(), TO_SERVER_AND_BACK)
    .toBe("Where is the station? See you tomorrow.");
  await phone.page.evaluate(() => window.phone.show("main"));
  // By itself, without the blank before it.
  expect(await seen("See you tomorrow.").textContent()).toBe("See you tomorrow.");
  await tap("See you tomorrow.");
  const copied = () => phone.page.evaluate(() => navigator.clipboard.readText());
  await expect.poll(copied).toBe("See you tomorrow.");

  await phone.pull(await getStableCenter(seen("Where is the station?")), { x: -150, y: 0 });
  await tap("More");
  await tap("Share audio");
  await phone.page.getByRole("link", { name: "Download" }).waitFor();
  await phone.page.getByRole("button", { name: "Close" }).click();
  const documents = join(phone.folder, "documents");
  const [file = ""] = readdirSync(documents, { recursive: true, encoding: "utf8" }).filter((path) =>
    /Talvoran-audio-\d{4}-\d\d-\d\d-\d{6}\.ogg$/.test(path),
  );
  const report = execFileSync("opusinfo", [join(documents, file)]).toString();
  expect(report).toContain("Playback length");
  expect(report).not.toMatch(/warning|error/i);

  await tap("Feedback");
  await phone.settled(".keyboard");
  await dictate(phone, "thank you for dinner");
  await expect
    .poll(() => phone.main.getByPlaceholder("What went wrong?").inputValue(), TO_SERVER_AND_BACK)
    .toBe("Thank you for dinner.");
  await tap("Send feedback");
  await seen("Submission Successful").waitFor(TO_SERVER_AND_BACK);
  const sent = control.log().find(({ path }) => path === "/user/feedback")?.body;
  const { data, audio } = sent as { data: string; audio: { name: string; size: number } };
  const record = JSON.parse(data);
  expect(Object.keys(record)).toHaveLength(17);
  expect(record).toMatchObject({
    feedback: "Thank you for dinner.",
    refined_transcript: "Where is the station?",
    audio_context: { active_application: { app_identifier: "com.example.notes" } },
    debug_info: { debug: { recognised: "where is the station" } },
  });
  expect(audio.name).toBe("audio.ogg");
  expect(audio.size).toBeGreaterThan(1000);
  await tap("OK");

  await tap("Keep history");
  await tap("Never");
  await tap("Confirm");
  await seen("Never keep history").waitFor();
  await phone.write();
  await dictate(phone, "thank you very much");
  await expect.poll(() => phone.text(), TO_SERVER_AND_BACK).toMatch(/thank you very much/i);
  await phone.page.evaluate(() => window.phone.show("main"));
  await seen("Never keep history").waitFor();
  expect(await phone.main.getByText(/thank you very much/i).count()).toBe(0);
  expect(phone.errors).toEqual([]);
});

it("lists what fails or is cancelled in one of the app's own fields", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.tap(await getStableCenter(phone.main.getByText("History", { exact: true }).last()));
  await phone.main.getByText("No dictations yet").waitFor();
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", drop: true });
  phone.server.control.addRule({ path: "/ai/voice_flow", drop: true });
  await phone.tap(await getStableCenter(await phone.showMainField()));
  const microphone = phone.keyboard.getByLabel("Tap to speak", { exact: true });
  await getStableCenter(microphone);
  await dictate(phone, "where is the station");
  await phone.keyboard.getByText("Retry").waitFor(TO_SERVER_AND_BACK);
  await phone.main.getByText("Your transcription was interrupted.").waitFor({ state: "attached" });
  await phone.tap(await getStableCenter(microphone));
  await playSpeech(phone, "see you tomorrow");
  await phone.page.evaluate(() => window.phone.back());
  await phone.main.getByText("The transcription was dismissed.").waitFor({ state: "attached" });
});

it("shows a sentence whose keyboard the system has killed to whoever looks for it", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.write();
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, "where is the station");
  await phone.page.evaluate(() => {
    window.phone.restart("keyboard");
    window.phone.show("main");
  });
  await phone.tap(await getStableCenter(phone.main.getByText("History", { exact: true }).last()));
  await phone.main.getByText("Your transcription was interrupted.").waitFor({ timeout: 5000 });
  expect(phone.errors).toEqual([]);
});

it("shows all that can be done with a row that gets its text while it is open", async () => {
  const phone = await openPhone();
  await fillHistory(phone, [{ status: "error", created_at: Date.now() }]);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  const lost = phone.main.getByText("Your transcription was interrupted.");
  await phone.pull(await getStableCenter(lost), { x: -200, y: 0 });
  await phone.main.getByText("Feedback", { exact: true }).waitFor();
  await phone.page.evaluate(() => window.phone.show("notes"));
  const file = new Sqlite(join(phone.folder, "documents/talvoranDB.db"));
  file.exec("UPDATE VoiceHistoryTable SET status = 'transcript', refined_text = 'Found.'");
  file.close();
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.tap(await getStableCenter(phone.main.getByText("Copy", { exact: true })));
  await phone.main.getByText("Copied", { exact: true }).waitFor();
  expect(phone.errors).toEqual([]);
});
