import { mkdirSync } from "node:fs";
import { expect, it } from "vitest";
import { fillHistory } from "./fillHistory";
import { getContentWidth } from "./getContentWidth";
import { openPhone } from "./openPhone";
import { getCenter, getStableCenter } from "./PhoneInBrowser";

const SCREENSHOT_FOLDER = ".build/pictures";
const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

const REPEATED_SENTENCE = "And then we went on. ";
const DICTIONARY_WORDS = [
  "Talvoran",
  "naïveté",
  "Dr. Szczepańska-Kowalczyk",
  "Llanfairpwllgwyngyllgogerychwyrndrobwll",
];

/**
 * Returns history rows with long, short, missing, right-to-left and emoji text, and one without a
 * timestamp.
 */
const createHistoryRows = (now: number, audio_local_path: string) => [
  { created_at: now - MINUTE_MS, refined_text: "I'll be ten minutes late.", audio_local_path },
  { created_at: now - 2 * MINUTE_MS, status: "error", audio_local_path },
  { created_at: now - 3 * MINUTE_MS, refined_text: "", audio_local_path },
  { created_at: now - DAY_MS, status: "dismissed", audio_local_path },
  { created_at: now - DAY_MS - 1, refined_text: "נתראה מחר בבוקר, ואל תשכחו את המפתח." },
  { created_at: now - 2 * DAY_MS, refined_text: REPEATED_SENTENCE.repeat(400) },
  { created_at: null, refined_text: "🎉".repeat(80) },
];

it.each([
  [320, 640],
  [360, 740],
  [400, 880],
])(
  "history, dictionary and keyboard settings fit on a screen of %d × %d pt",
  async (width, height) => {
    const phone = await openPhone({ screen: { width, height } });
    mkdirSync(SCREENSHOT_FOLDER, { recursive: true });
    const findText = (text: string) => phone.mainApp.getByText(text, { exact: true }).last();
    const tap = async (text: string) => phone.tap(await getStableCenter(findText(text)));
    const getCenterByTestId = async (id: string) => getStableCenter(phone.mainApp.getByTestId(id));
    const takeScreenshot = async (name: string) => {
      await expect.poll(() => getContentWidth(phone), { message: name }).toBeLessThanOrEqual(width);
      const path = `${SCREENSHOT_FOLDER}/lists-${width}-${name}.png`;
      await phone.page.locator(".phone").screenshot({ path, animations: "disabled" });
    };
    const { user_id } = (await phone.page.evaluate(() => window.phone.storage.get("userInfo"))) as {
      user_id: string;
    };
    for (const [index, word] of DICTIONARY_WORDS.entries()) {
      phone.server.accounts.addWord(user_id, word, index % 2 === 0);
    }
    // Restart the app, because it reads some sizes only at startup.
    await phone.page.evaluate(() => window.phone.restart("main"));
    await phone.page.evaluate(() => window.phone.show("main"));

    await tap("History");
    await findText("Your data stays private").waitFor();
    await takeScreenshot("history-empty");
    await fillHistory(
      phone,
      createHistoryRows(Date.now(), `${phone.dataPath}/documents/audio/a/a.ogg`),
    );
    await phone.page.evaluate(() => {
      window.phone.home();
      window.phone.show("main");
    });
    await findText("I'll be ten minutes late.").waitFor();
    await takeScreenshot("history");
    // When the text wraps, the info icon must not end up alone on the last line.
    const infoIconCenter = await getCenter(
      phone.mainApp.getByLabel("This transcription was cancelled."),
    );
    const textBounds = await phone.mainApp
      .getByText("The transcription was dismissed.")
      .boundingBox();
    expect(infoIconCenter.x).toBeGreaterThan((textBounds?.x ?? 0) + 40);
    await phone.drag(await getStableCenter(findText("I'll be ten minutes late.")), {
      x: -150,
      y: 0,
    });
    await getStableCenter(findText("More"));
    await takeScreenshot("history-open");
    await tap("More");
    await getStableCenter(findText("Delete transcript"));
    await takeScreenshot("history-options");
    await phone.page.evaluate(() => window.phone.back());
    await findText("Delete transcript").waitFor({ state: "detached" });
    await tap("Feedback");
    await phone.waitForAnimations(".keyboard");
    await getStableCenter(findText("Send feedback"));
    await takeScreenshot("feedback");
    await phone.drag(await getCenterByTestId("feedback-handle"), { x: 0, y: 250 });
    await findText("Send feedback").waitFor({ state: "detached" });

    // In a row that is taller than the screen, the buttons must appear next to the finger.
    const longText = phone.mainApp.getByText(REPEATED_SENTENCE).last();
    await longText.evaluate((element) => element.scrollIntoView({ block: "start" }));
    const { x } = await getCenter(longText);
    const { y } = await getCenter(phone.page.locator(".phone"));
    await phone.drag({ x, y }, { x: -150, y: 0 });
    await getStableCenter(findText("Copy"));

    await tap("Dictionary");
    await tap("naïveté");
    await phone.waitForAnimations(".keyboard");
    await getStableCenter(findText("Save"));
    await takeScreenshot("dictionary-dialog");
    const message = "This word cannot be taken. ".repeat(18).trim();
    phone.server.control.addRule({
      path: "/user/dictionary/update",
      status: 400,
      body: { message },
    });
    await phone.mainApp.getByRole("textbox").last().fill("Naomi");
    await tap("Save");
    const errorAlert = phone.mainApp.getByRole("alert").last();
    await getStableCenter(errorAlert);
    await takeScreenshot("refusal");
    const alertBounds = await errorAlert.boundingBox();
    const keyboardBounds = await phone.page.locator(".keyboard").boundingBox();
    expect((alertBounds?.y ?? 0) + (alertBounds?.height ?? 0)).toBeLessThan(keyboardBounds?.y ?? 0);
    await phone.tap(await getStableCenter(errorAlert));
    await errorAlert.waitFor({ state: "detached" });
    await tap("Cancel");
    await findText("Save").waitFor({ state: "detached" });
    await takeScreenshot("dictionary");

    await phone.page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
    await getStableCenter(findText("Add new keyboard"));
    await takeScreenshot("keyboards");
    await tap("Edit");
    await getCenterByTestId("done");
    await takeScreenshot("keyboards-edit");
    const handleCenter = await getCenterByTestId("drag-voice");
    await phone.touchDown(handleCenter);
    const draggedRow = phone.mainApp.getByTestId("voice");
    await expect
      .poll(() => draggedRow.evaluate((row) => getComputedStyle(row).boxShadow))
      .not.toBe("none");
    for (let distance = 0; distance <= 40; distance += 5)
      await phone.touchMove({ x: handleCenter.x, y: handleCenter.y + distance });
    await takeScreenshot("keyboards-dragged");
    await phone.touchUp();
    expect(phone.errors).toEqual([]);
  },
);
