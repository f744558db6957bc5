/*
 * Dictates text into a simulated text field, disturbs the phone in some way and then checks that
 * undo removes the whole dictation or none of it. `openDictation` builds the phone, app and field
 * and returns handles to them. The tests use these to tap, type, switch fields or change the host
 * text before or during `performUndo`, then compare the stored field text. Fake timers drive host
 * reports and undo alike, so a promise from the tracker must be passed to `runTimersUntil`, and
 * the `advanceTime` calls decide which step a disturbance hits.
 */
import { beforeEach, expect, it, vi } from "vitest";
import {
  FakeTextFieldWithIds,
  type FieldBehavior,
} from "../../../phone/testing/FakeTextFieldWithIds";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/TestPhone";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  // Vitest runs a function returned from `beforeEach` as cleanup after the test, so the real clock
  // comes back even if the test fails.
  return () => vi.useRealTimers();
});

const LETTER_TEXT = "Dear Nora, I hope that you are well. ";
const LONG_TEXT = createDiaryText(1);

/** Returns a diary text with 1,326 characters. */
function createDiaryText(month: number): string {
  // The day numbers run from 10 to 35, so they have two digits throughout. With a one-digit month,
  // each sentence has 51 characters, and 26 × 51 = 1,326. A two-digit month would add 26
  // characters and shift the offsets that the tests rely on.
  const days = Array.from(
    { length: 26 },
    (_, dayIndex) => `${month}/${dayIndex + 10}: the garden is in bloom again, and so are we. `,
  );
  return days.join("");
}

interface DictationSetup {
  text: string;
  /** Position at which the text is dictated. The default is the end of `text`. */
  caretOffset?: number;
  dictatedText: string;
  behavior?: FieldBehavior;
  reportDelay?: number;
  /**
   * Limits how much text the host app reports. The default of 1,000 is less than the 1,326
   * characters of `LONG_TEXT`, so that dictation can't be reported as a whole.
   */
  textWindow?: number;
}

/** Opens a text field that contains `text`, and dictates `dictatedText` into it. */
async function openDictation(setup: DictationSetup) {
  const {
    text,
    caretOffset = text.length,
    dictatedText,
    behavior,
    reportDelay = 0,
    textWindow = 1000,
  } = setup;
  const phone = new TestPhone({ reportDelay, textWindow });
  const app = await phone.loadInApp("keyboard", async () => ({
    ...(await import("../host/keyboardInputService")),
    ...(await import("../notices/notice")),
    ...(await import("./transcriptTrackerService")),
  }));
  const { keyboardInputService: input, transcriptTrackerService: tracker } = app;
  const field = new FakeTextFieldWithIds("com.example.notes", behavior);
  field.replace(0, 0, text);
  // Moving the cursor in the field isn't enough: the keyboard learns about it through the host's
  // change report, which is subject to `reportDelay`.
  const tapAt = (offset: number) => {
    field.select(offset, offset);
    phone.hostField.onHostTextDidChange();
  };
  phone.focusField(field);
  tapAt(caretOffset);
  // Gives the focus and cursor reports time to arrive before the dictation. With a `reportDelay`
  // above 300 ms, they are still on their way when it starts.
  await advanceTime(300);
  // Read from the field instead of from `setup.text`, because a field with a special behavior may
  // store something else than it was given.
  const originalText = field.text;
  await runTimersUntil(tracker.insertText(dictatedText));
  await advanceTime(300);
  // A function, because the tests need the notice as it is after the undo, not at the end of the
  // setup.
  const getNotice = () => app.useNoticeState.getState().notice;
  return { phone, input, tracker, field, originalText, tapAt, getNotice };
}

type DictationFixture = Awaited<ReturnType<typeof openDictation>>;

function replaceInHost(
  phone: TestPhone,
  field: FakeTextFieldWithIds,
  oldText: string,
  newText: string,
): void {
  // Finds the first occurrence, so `oldText` must exist and the cursor must be behind it.
  // Replacing "garden" with "park" in the dictated diary happens at offset 47, while the cursor
  // moves from 1,363 to 1,361 and thus stays at the same place in the text.
  const offset = field.text.indexOf(oldText);
  const caretOffset = field.selectionEnd + newText.length - oldText.length;
  phone.hostField.onHostTextWillChange();
  field.replace(offset, offset + oldText.length, newText);
  field.select(caretOffset, caretOffset);
  phone.hostField.onHostTextDidChange();
}

/** Simulates a host app that reports only the last of several simultaneous changes. */
function mergeHostReports(phone: TestPhone): void {
  const emit = phone.emit.bind(phone);
  let latestPayload: unknown;
  phone.emit = (app, event, payload) => {
    if (event !== "onTextDidChange") {
      emit(app, event, payload);
      return;
    }
    // The first report starts a 5 ms timer and later ones only overwrite the payload, so a burst
    // arrives as one event with the newest state. Resetting the payload in the timer lets the next
    // burst start a new timer. Other events pass through at once and may overtake a delayed
    // report.
    if (latestPayload === undefined) {
      setTimeout(() => {
        emit(app, event, latestPayload);
        latestPayload = undefined;
      }, 5);
    }
    latestPayload = payload;
  };
}

it.each<[string, DictationSetup, (fixture: DictationFixture) => unknown]>([
  [
    "that is longer than the part of the text that the host app reports",
    { text: LETTER_TEXT, dictatedText: LONG_TEXT },
    () => {},
  ],
  [
    "after the keyboard was hidden",
    { text: LETTER_TEXT, dictatedText: "See you." },
    async ({ phone, field }) => {
      phone.blurField();
      await advanceTime(1000);
      phone.focusField(field);
      await advanceTime(100);
    },
  ],
  [
    "with the cursor 1,500 characters away",
    { text: createDiaryText(2) + createDiaryText(3), caretOffset: 1000, dictatedText: "See you." },
    ({ tapAt }) => tapAt(2500),
  ],
  [
    "in a field that capitalizes its text",
    { text: "NORA ", dictatedText: "and Elias", behavior: "capitals" },
    () => {},
  ],
  [
    "in a field that trims whitespace",
    { text: "Nora", dictatedText: " and Elias ", behavior: "trims" },
    () => {},
  ],
  [
    "in an empty field that trims whitespace",
    { text: "", dictatedText: " and Elias", behavior: "trims" },
    () => {},
  ],
  [
    "at the start of a field that trims whitespace",
    { text: "Elias", caretOffset: 0, dictatedText: " Nora and ", behavior: "trims" },
    () => {},
  ],
  [
    "in a field that truncates its text",
    { text: LETTER_TEXT, dictatedText: LONG_TEXT, behavior: "shortens" },
    () => {},
  ],
  [
    "in a host app that reports several changes at once",
    { text: LETTER_TEXT, dictatedText: "See you." },
    ({ phone }) => mergeHostReports(phone),
  ],
  [
    "in a slow host app right after the user has moved the cursor",
    { text: LETTER_TEXT, dictatedText: "See you.", reportDelay: 150 },
    ({ tapAt }) => tapAt(3),
  ],
  [
    "in a slow host app right after a tap next to the first letter",
    { text: "", dictatedText: "A A ", reportDelay: 1000, textWindow: 10 },
    ({ tapAt }) => tapAt(1),
  ],
  [
    "in a slow host app after the user has moved the cursor next to an emoji",
    { text: `🙂${"a".repeat(998)}🙂 `, dictatedText: "See you. ", reportDelay: 150 },
    ({ tapAt }) => tapAt(2),
  ],
])("undoes and redoes a dictation %s", async (_, setup, interfere) => {
  const fixture = await openDictation(setup);
  const { field, originalText, tracker } = fixture;
  // Redo must bring back what the field stored, which can differ from `dictatedText` if the field
  // capitalizes, trims or truncates.
  const textWithDictation = field.text;
  await interfere(fixture);
  await runTimersUntil(tracker.performUndo());
  expect(field.text).toBe(originalText);
  await runTimersUntil(tracker.performRedo());
  expect(field.text).toBe(textWithDictation);
});

it.each([0, 150, 450, 500, 600, 1000, 1200, 1600, 3000])(
  "never undoes only part of a dictation if the host app reports changes %i ms late",
  async (reportDelay) => {
    const fixture = await openDictation({
      text: LETTER_TEXT,
      dictatedText: "See you.",
      reportDelay,
    });
    const { field, originalText, getNotice, tracker } = fixture;
    const textWithDictation = field.text;
    await advanceTime(2 * reportDelay);
    await runTimersUntil(tracker.performUndo());
    // The keyboard waits at most 1.5 seconds for a report.
    const canUndo = reportDelay < 1500;
    // The listed delays up to 1,200 ms must restore the text without a notice. With 1,600 and
    // 3,000 ms, the undo must give up, keep the dictation and show a notice.
    expect([field.text, getNotice()]).toEqual(
      canUndo ? [originalText, null] : [textWithDictation, expect.anything()],
    );
    // Lets late reports arrive, to prove that they don't trigger a delayed or partial edit after
    // the undo has finished.
    await advanceTime(2 * reportDelay);
    expect(field.text).toBe(canUndo ? originalText : textWithDictation);
  },
);

it.each<[string, DictationSetup, (fixture: DictationFixture) => unknown]>([
  [
    "a dictated word has changed outside the part of the text that the host app reports",
    { text: LETTER_TEXT, dictatedText: LONG_TEXT },
    ({ phone, field }) => replaceInHost(phone, field, "garden", "park"),
  ],
  [
    "another field has focus",
    { text: "", dictatedText: "See you on Friday" },
    async ({ phone }) => {
      const otherField = new FakeTextFieldWithIds("com.example.notes");
      // "Friday" is also the end of the dictated text. An undo that compared only the text before
      // the cursor with that ending could delete it from the wrong field.
      otherField.replace(0, 0, "Friday");
      phone.focusField(otherField);
      await advanceTime(100);
    },
  ],
  [
    "the keyboard was hidden and then reopened in another field",
    { text: "", dictatedText: "See you on Friday" },
    async ({ phone }) => {
      phone.blurField();
      await advanceTime(100);
      const otherField = new FakeTextFieldWithIds("com.example.notes");
      otherField.replace(0, 0, "on Friday");
      phone.focusField(otherField);
      await advanceTime(100);
    },
  ],
  [
    "the cursor is so far away that the dictated text can't be found",
    {
      text: [2, 3, 4, 5, 6].map(createDiaryText).join(""),
      caretOffset: 1000,
      dictatedText: "See you.",
    },
    ({ tapAt }) => tapAt(6000),
  ],
])("undo doesn't change any text if %s", async (_, setup, interfere) => {
  const fixture = await openDictation(setup);
  await interfere(fixture);
  // If the case hasn't switched fields, this is the same object as `fixture.field`, and both
  // entries of `texts` are equal.
  const focusedField = fixture.phone.hostField.textField as FakeTextFieldWithIds;
  const texts = [fixture.field.text, focusedField.text];
  const { currentIndex } = fixture.tracker.getState();
  await runTimersUntil(fixture.tracker.performUndo());
  expect([fixture.field.text, focusedField.text]).toEqual(texts);
  // An undo that changed nothing must not move the position in the history either, or the
  // dictation would count as undone while its text is still there.
  expect(fixture.tracker.getState().currentIndex).toBe(currentIndex);
});

it.each([0, 1, 5, 20, 40, 60, 80])(
  "undo removes only the dictated text if the user taps or types in the field during the undo (after %i ms)",
  async (delayMs) => {
    const setup = { text: LETTER_TEXT, dictatedText: "See you.", reportDelay: 40 };
    const tapFixture = await openDictation(setup);
    // Deliberately not awaited, so that the tap lands in the middle of the undo. With reports
    // arriving after 40 ms, the delays cover moments before, at and after the first report.
    const undo = tapFixture.tracker.performUndo();
    await advanceTime(delayMs);
    tapFixture.tapAt(3);
    await runTimersUntil(undo);
    expect(tapFixture.field.text).toBe(LETTER_TEXT);

    const typingFixture = await openDictation(setup);
    const secondUndo = typingFixture.tracker.performUndo();
    await advanceTime(delayMs);
    const typing = typingFixture.input.edit("typing", () => typingFixture.input.insertText("x"));
    // The typed letter and the undo may finish in either order. The letter must survive and the
    // dictation must go, whichever edit comes first.
    await runTimersUntil(Promise.all([secondUndo, typing]));
    expect(typingFixture.field.text).toBe(`${LETTER_TEXT}x`);
  },
);

it("aborts an undo if the host app changes the text while the undo is in progress", async () => {
  const dictatedText = "One, two, three, four, five, six, seven.\n\n";
  const fixture = await openDictation({ text: "", dictatedText, reportDelay: 100, textWindow: 10 });
  const { phone, field, tapAt, tracker } = fixture;
  const deleteInHost = (start: number, end: number) => {
    phone.hostField.onHostTextWillChange();
    field.replace(start, end, "");
    phone.hostField.onHostTextDidChange();
  };
  tapAt(12);
  const undo = tracker.performUndo();
  await advanceTime(400);
  // Removes "ive, six, seve", which leaves "One, two, three, four, fn." and the two line breaks.
  deleteInHost(24, 38);
  await advanceTime(350);
  // Removes "hree, fo" from the already shortened text, which turns "three, four" into "tur".
  deleteInHost(11, 19);
  await runTimersUntil(undo);
  // This is exactly the result of the two host deletions: 42 − 14 − 8 = 20 characters. The undo
  // itself must not have removed a single one.
  expect(field.text).toBe("One, two, tur, fn.\n\n");
});

it("undo never deletes the wrong text if the user moves the cursor between repeated words", async () => {
  // The text repeats after four characters, so a reported stretch of at most a few words can match
  // at several offsets and doesn't reveal where the cursor is.
  const setup = {
    text: "and and and and ",
    dictatedText: "hello ",
    reportDelay: 100,
    textWindow: 10,
  };
  const { phone, field, tapAt, tracker } = await openDictation(setup);
  tapAt(3);
  await advanceTime(120);
  const undo = tracker.performUndo();
  await advanceTime(60);
  // The tap at offset 3 has been reported after 120 ms, but this one stays unknown to the keyboard
  // for another 100 ms while the undo is already running.
  tapAt(0);
  await advanceTime(350);
  // Announces a host change that never follows, so the undo may either finish or give up. Both
  // complete results are accepted, but nothing in between.
  phone.hostField.onHostTextWillChange();
  await runTimersUntil(undo);
  expect(["and and and and ", "and and and and hello "]).toContain(field.text);
});

it("undoes a transcript that the user selected right after its insertion", async () => {
  const { input, field, tapAt, tracker, phone } = await openDictation({
    text: "and",
    dictatedText: "",
    behavior: "trims",
  });
  const insertion = tracker.insertText(" so on ");
  await advanceTime(30);
  // Offset 3 is the end of "and", so this selects just the inserted text. The end is read from the
  // field because trimming can shorten the insertion.
  field.select(3, field.text.length);
  phone.hostField.onHostTextDidChange();
  await advanceTime(60);
  tapAt(field.text.length);
  await runTimersUntil(insertion);
  await input.waitForHostReports();
  await runTimersUntil(tracker.performUndo());
  expect(field.text).toBe("and");
});
