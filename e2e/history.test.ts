import { execFileSync } from "node:child_process";
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { Sqlite } from "../server/Sqlite";
import { fillHistory } from "./fillHistory";
import { openPhone } from "./openPhone";
import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";
import { recordAppearances } from "./recordAppearances";

const SERVER_TIMEOUT_OPTIONS = { timeout: 20_000 };

async function dictate(phone: PhoneInBrowser, text: string): Promise<void> {
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, text);
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
}

it("dictations in the history can be retried, copied and shared", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  const findText = (text: string) => phone.mainApp.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(findText(text)));
  const { control } = phone.server;

  control.addRule({ path: "/ws/rt_voice_flow", at: "result", drop: true });
  control.addRule({ path: "/ai/voice_flow", drop: true });
  await phone.openNote();
  await dictate(phone, "where is the station");
  await phone.keyboard.getByText("Retry").waitFor(SERVER_TIMEOUT_OPTIONS);
  control.resetToDefaults();

  await phone.page.evaluate(() => window.phone.show("main"));
  await tap("History");
  await findText("Your transcription was interrupted.").waitFor();
  await tap("Retry");
  await findText("Where is the station?").waitFor(SERVER_TIMEOUT_OPTIONS);
  await tap("Where is the station?");
  await findText("Copied").waitFor();
  await phone.openNote();
  await phone.page.keyboard.press("Control+V");
  await expect.poll(() => phone.getNoteText()).toBe("Where is the station?");

  await dictate(phone, "see you tomorrow");
  await expect
    .poll(() => phone.getNoteText(), SERVER_TIMEOUT_OPTIONS)
    .toBe("Where is the station? See you tomorrow.");
  await phone.page.evaluate(() => window.phone.show("main"));
  // The history must omit the space that separates the text from the previous sentence in the note.
  expect(await findText("See you tomorrow.").textContent()).toBe("See you tomorrow.");
  await tap("See you tomorrow.");
  const readClipboard = () => phone.page.evaluate(() => navigator.clipboard.readText());
  await expect.poll(readClipboard).toBe("See you tomorrow.");

  await phone.drag(await getStableCenter(findText("Where is the station?")), { x: -150, y: 0 });
  await tap("More");
  await tap("Share audio");
  await phone.page.getByRole("link", { name: "Download" }).waitFor();
  await phone.page.getByRole("button", { name: "Close" }).click();
  const documentsFolder = join(phone.dataPath, "documents");
  const [audioFile = ""] = readdirSync(documentsFolder, {
    recursive: true,
    encoding: "utf8",
  }).filter((path) => /Talvoran-audio-\d{4}-\d\d-\d\d-\d{6}\.ogg$/.test(path));
  const opusInfo = execFileSync("opusinfo", [join(documentsFolder, audioFile)]).toString();
  expect(opusInfo).toContain("Playback length");
  expect(opusInfo).not.toMatch(/warning|error/i);

  await tap("Feedback");
  await phone.waitForAnimations(".keyboard");
  await dictate(phone, "thank you for dinner");
  await expect
    .poll(
      () => phone.mainApp.getByPlaceholder("What went wrong?").inputValue(),
      SERVER_TIMEOUT_OPTIONS,
    )
    .toBe("Thank you for dinner.");
  await tap("Send feedback");
  await findText("Submission Successful").waitFor(SERVER_TIMEOUT_OPTIONS);
  const feedbackRequest = control.getLog().find(({ path }) => path === "/user/feedback")?.body;
  const { data, audio } = feedbackRequest as {
    data: string;
    audio: { name: string; size: number };
  };
  const feedbackData = JSON.parse(data);
  expect(Object.keys(feedbackData)).toHaveLength(17);
  expect(feedbackData).toMatchObject({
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
  await findText("Never keep history").waitFor();
  await phone.openNote();
  await dictate(phone, "thank you very much");
  await expect
    .poll(() => phone.getNoteText(), SERVER_TIMEOUT_OPTIONS)
    .toMatch(/thank you very much/i);
  await phone.page.evaluate(() => window.phone.show("main"));
  await findText("Never keep history").waitFor();
  expect(await phone.mainApp.getByText(/thank you very much/i).count()).toBe(0);
  expect(phone.errors).toEqual([]);
});

it("failed and cancelled dictations into the main app's own text field appear in the history", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.tap(
    await getStableCenter(phone.mainApp.getByText("History", { exact: true }).last()),
  );
  await phone.mainApp.getByText("No dictations yet").waitFor();
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", drop: true });
  phone.server.control.addRule({ path: "/ai/voice_flow", drop: true });
  await phone.tap(await getStableCenter(await phone.openMainAppTextField()));
  const voiceButton = phone.keyboard.getByLabel("Tap to speak", { exact: true });
  await getStableCenter(voiceButton);
  await dictate(phone, "where is the station");
  await phone.keyboard.getByText("Retry").waitFor(SERVER_TIMEOUT_OPTIONS);
  await phone.mainApp
    .getByText("Your transcription was interrupted.")
    .waitFor({ state: "attached" });
  await phone.tap(await getStableCenter(voiceButton));
  await playSpeech(phone, "see you tomorrow");
  await phone.page.evaluate(() => window.phone.back());
  await phone.mainApp.getByText("The transcription was dismissed.").waitFor({ state: "attached" });
});

it("the history marks a dictation as interrupted if Android killed the keyboard while recording", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.openNote();
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await playSpeech(phone, "where is the station");
  await phone.page.evaluate(() => {
    window.phone.restart("keyboard");
    window.phone.show("main");
  });
  await phone.tap(
    await getStableCenter(phone.mainApp.getByText("History", { exact: true }).last()),
  );
  await phone.mainApp.getByText("Your transcription was interrupted.").waitFor({ timeout: 5000 });
  expect(phone.errors).toEqual([]);
});

it("the history stays in its place while the feedback sheet opens", async () => {
  const phone = await openPhone();
  const { mainApp } = phone;
  await fillHistory(phone, [{ refined_text: "Hello", created_at: Date.now() }]);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  await phone.drag(await getStableCenter(mainApp.getByText("Hello")), { x: -200, y: 0 });
  const feedbackCenter = await getStableCenter(mainApp.getByText("Feedback", { exact: true }));
  const appearances = recordAppearances(mainApp, "Today");
  await phone.tap(feedbackCenter);
  expect(await appearances).toHaveLength(1);
});

it("a history row that is swiped open shows the Copy button as soon as its transcript is available", async () => {
  const phone = await openPhone();
  await fillHistory(phone, [{ status: "error", created_at: Date.now() }]);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  const interruptedRow = phone.mainApp.getByText("Your transcription was interrupted.");
  await phone.drag(await getStableCenter(interruptedRow), { x: -200, y: 0 });
  await phone.mainApp.getByText("Feedback", { exact: true }).waitFor();
  await phone.page.evaluate(() => window.phone.show("notes"));
  const database = new Sqlite(join(phone.dataPath, "documents/talvoranDB.db"));
  database.exec("UPDATE VoiceHistoryTable SET status = 'transcript', refined_text = 'Found.'");
  database.close();
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.tap(await getStableCenter(phone.mainApp.getByText("Copy", { exact: true })));
  await phone.mainApp.getByText("Copied", { exact: true }).waitFor();
  expect(phone.errors).toEqual([]);
});
