import { mkdirSync } from "node:fs";
import { expect, it } from "vitest";
import { fillHistory } from "./fillHistory";
import { getCenter, getStableCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { widest } from "./widest";

const PICTURES = ".build/pictures";
const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

const LONG = "And then we went on. ";
const WORDS = [
  "Talvoran",
  "naïveté",
  "Dr. Szczepańska-Kowalczyk",
  "Llanfairpwllgwyngyllgogerychwyrndrobwll",
];

/** Long, short, lost, right to left, without a time: whatever a phone may hold. */
const rows = (now: number, audio_local_path: string) => [
  { created_at: now - MINUTE, refined_text: "I'll be ten minutes late.", audio_local_path },
  { created_at: now - 2 * MINUTE, status: "error", audio_local_path },
  { created_at: now - 3 * MINUTE, refined_text: "", audio_local_path },
  { created_at: now - DAY, status: "dismissed", audio_local_path },
  { created_at: now - DAY - 1, refined_text: "נתראה מחר בבוקר, ואל תשכחו את המפתח." },
  { created_at: now - 2 * DAY, refined_text: LONG.repeat(400) },
  { created_at: null, refined_text: "🎉".repeat(80) },
];

it.each([
  [320, 640],
  [360, 740],
  [400, 880],
])("shows history, words and keyboards whole at %d × %d", async (width, height) => {
  const phone = await openPhone({ screen: { width, height } });
  mkdirSync(PICTURES, { recursive: true });
  const seen = (text: string) => phone.main.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(seen(text)));
  const part = async (id: string) => getStableCenter(phone.main.getByTestId(id));
  const picture = async (name: string) => {
    await expect.poll(() => widest(phone), { message: name }).toBeLessThanOrEqual(width);
    const path = `${PICTURES}/lists-${width}-${name}.png`;
    await phone.page.locator(".phone").screenshot({ path, animations: "disabled" });
  };
  const { user_id } = (await phone.page.evaluate(() => window.phone.storage.get("userInfo"))) as {
    user_id: string;
  };
  for (const [index, word] of WORDS.entries()) {
    phone.server.accounts.addWord(user_id, word, index % 2 === 0);
  }
  // Some sizes are read when the app starts.
  await phone.page.evaluate(() => window.phone.restart("main"));
  await phone.page.evaluate(() => window.phone.show("main"));

  await tap("History");
  await seen("Your data stays private").waitFor();
  await picture("history-empty");
  await fillHistory(phone, rows(Date.now(), `${phone.folder}/documents/audio/a/a.ogg`));
  await phone.page.evaluate(() => {
    window.phone.home();
    window.phone.show("main");
  });
  await seen("I'll be ten minutes late.").waitFor();
  await picture("history");
  // The sign goes on to the next line with the last word, not alone.
  const sign = await getCenter(phone.main.getByLabel("This transcription was cancelled."));
  const words = await phone.main.getByText("The transcription was dismissed.").boundingBox();
  expect(sign.x).toBeGreaterThan((words?.x ?? 0) + 40);
  await phone.pull(await getStableCenter(seen("I'll be ten minutes late.")), { x: -150, y: 0 });
  await getStableCenter(seen("More"));
  await picture("history-open");
  await tap("More");
  await getStableCenter(seen("Delete transcript"));
  await picture("history-options");
  await phone.page.evaluate(() => window.phone.back());
  await seen("Delete transcript").waitFor({ state: "detached" });
  await tap("Feedback");
  await phone.settled(".keyboard");
  await getStableCenter(seen("Send feedback"));
  await picture("feedback");
  await phone.pull(await part("feedback-handle"), { x: 0, y: 250 });
  await seen("Send feedback").waitFor({ state: "detached" });

  // A row that is taller than the screen shows its buttons beside the finger.
  const long = phone.main.getByText(LONG).last();
  await long.evaluate((text) => text.scrollIntoView({ block: "start" }));
  const { x } = await getCenter(long);
  const { y } = await getCenter(phone.page.locator(".phone"));
  await phone.pull({ x, y }, { x: -150, y: 0 });
  await getStableCenter(seen("Copy"));

  await tap("Dictionary");
  await tap("naïveté");
  await phone.settled(".keyboard");
  await getStableCenter(seen("Save"));
  await picture("dictionary-dialog");
  const message = "This word cannot be taken. ".repeat(18).trim();
  phone.server.control.addRule({
    path: "/user/dictionary/update",
    status: 400,
    body: { message },
  });
  await phone.main.getByRole("textbox").last().fill("Naomi");
  await tap("Save");
  const refusal = phone.main.getByRole("alert").last();
  await getStableCenter(refusal);
  await picture("refusal");
  const box = await refusal.boundingBox();
  const keyboard = await phone.page.locator(".keyboard").boundingBox();
  expect((box?.y ?? 0) + (box?.height ?? 0)).toBeLessThan(keyboard?.y ?? 0);
  await phone.tap(await getStableCenter(refusal));
  await refusal.waitFor({ state: "detached" });
  await tap("Cancel");
  await seen("Save").waitFor({ state: "detached" });
  await picture("dictionary");

  await phone.page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
  await getStableCenter(seen("Add new keyboard"));
  await picture("keyboards");
  await tap("Edit");
  await part("done");
  await picture("keyboards-edit");
  const handle = await part("drag-voice");
  await phone.press(handle);
  const lifted = phone.main.getByTestId("voice");
  await expect
    .poll(() => lifted.evaluate((row) => getComputedStyle(row).boxShadow))
    .not.toBe("none");
  for (let way = 0; way <= 40; way += 5) await phone.slide({ x: handle.x, y: handle.y + way });
  await picture("keyboards-dragged");
  await phone.lift();
  expect(phone.errors).toEqual([]);
});
