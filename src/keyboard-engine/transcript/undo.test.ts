import { beforeEach, expect, it, vi } from "vitest";
import {
  FakeTextFieldWithIds,
  type FieldBehavior,
} from "../../../phone/testing/FakeTextFieldWithIds";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/TestPhone";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

const LETTER_TEXT = "Dear Nora, I hope that you are well. ";
const LONG_TEXT = createDiaryText(1);

/** 1,300 characters. */
function createDiaryText(month: number): string {
  const days = Array.from(
    { length: 26 },
    (_, dayIndex) => `${month}/${dayIndex + 10}: the garden is in bloom again, and so are we. `,
  );
  return days.join("");
}

interface DictationSetup {
  text: string;
  /** Where the words go; at the end, if nothing is said. */
  caretOffset?: number;
  dictatedText: string;
  behavior?: FieldBehavior;
  reportDelay?: number;
  textWindow?: number;
}

/** Somebody has dictated a few words into the notes. */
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
  const tapAt = (offset: number) => {
    field.select(offset, offset);
    phone.hostField.hostDidChange();
  };
  phone.focusField(field);
  tapAt(caretOffset);
  await advanceTime(300);
  const originalText = field.text;
  await runTimersUntil(tracker.insertText(dictatedText));
  await advanceTime(300);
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
  const offset = field.text.indexOf(oldText);
  const caretOffset = field.selectionEnd + newText.length - oldText.length;
  phone.hostField.hostWillChange();
  field.replace(offset, offset + oldText.length, newText);
  field.select(caretOffset, caretOffset);
  phone.hostField.hostDidChange();
}

/** As some hosts do: of several changes at once only the last is told. */
function mergeHostReports(phone: TestPhone): void {
  const emit = phone.emit.bind(phone);
  let latestPayload: unknown;
  phone.emit = (app, event, payload) => {
    if (event !== "onTextDidChange") {
      emit(app, event, payload);
      return;
    }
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
  ["longer than the host's window", { text: LETTER_TEXT, dictatedText: LONG_TEXT }, () => {}],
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
    "from 1,500 characters away",
    { text: createDiaryText(2) + createDiaryText(3), caretOffset: 1000, dictatedText: "See you." },
    ({ tapAt }) => tapAt(2500),
  ],
  [
    "in a field of capitals",
    { text: "NORA ", dictatedText: "and Elias", behavior: "capitals" },
    () => {},
  ],
  [
    "in a field that trims",
    { text: "Nora", dictatedText: " and Elias ", behavior: "trims" },
    () => {},
  ],
  [
    "in a field that shortens",
    { text: LETTER_TEXT, dictatedText: LONG_TEXT, behavior: "shortens" },
    () => {},
  ],
  [
    "in a host that tells several changes at once",
    { text: LETTER_TEXT, dictatedText: "See you." },
    ({ phone }) => mergeHostReports(phone),
  ],
  [
    "in a slow host right after a tap",
    { text: LETTER_TEXT, dictatedText: "See you.", reportDelay: 150 },
    ({ tapAt }) => tapAt(3),
  ],
  [
    "in a slow host right after a tap beside the first letter",
    { text: "", dictatedText: "A A ", reportDelay: 1000, textWindow: 10 },
    ({ tapAt }) => tapAt(1),
  ],
  [
    "in a slow host right after a tap behind an emoji, with another where its window ends",
    { text: `🙂${"a".repeat(998)}🙂 `, dictatedText: "See you. ", reportDelay: 150 },
    ({ tapAt }) => tapAt(2),
  ],
])("takes a dictation back and brings it again: %s", async (_, setup, interfere) => {
  const fixture = await openDictation(setup);
  const { field, originalText, tracker } = fixture;
  const textWithDictation = field.text;
  await interfere(fixture);
  await runTimersUntil(tracker.performUndo());
  expect(field.text).toBe(originalText);
  await runTimersUntil(tracker.performRedo());
  expect(field.text).toBe(textWithDictation);
});

it.each([0, 150, 450, 500, 600, 1000, 1200, 1600, 3000])(
  "takes a text back whole, or says that it cannot, in a host that tells %i ms late",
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
    // Beyond a second and a half nothing is sure.
    const canUndo = reportDelay < 1500;
    expect([field.text, getNotice()]).toEqual(
      canUndo ? [originalText, null] : [textWithDictation, expect.anything()],
    );
    await advanceTime(2 * reportDelay);
    expect(field.text).toBe(canUndo ? originalText : textWithDictation);
  },
);

it.each<[string, DictationSetup, (fixture: DictationFixture) => unknown]>([
  [
    "when a word has changed out of sight",
    { text: LETTER_TEXT, dictatedText: LONG_TEXT },
    ({ phone, field }) => replaceInHost(phone, field, "garden", "park"),
  ],
  [
    "in another field",
    { text: "", dictatedText: "See you on Friday" },
    async ({ phone }) => {
      const otherField = new FakeTextFieldWithIds("com.example.notes");
      otherField.replace(0, 0, "Friday");
      phone.focusField(otherField);
      await advanceTime(100);
    },
  ],
  [
    "in another field after the keyboard was hidden",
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
    "from so far away that nothing tells the place",
    {
      text: [2, 3, 4, 5, 6].map(createDiaryText).join(""),
      caretOffset: 1000,
      dictatedText: "See you.",
    },
    ({ tapAt }) => tapAt(6000),
  ],
])("leaves every field as it is: %s", async (_, setup, interfere) => {
  const fixture = await openDictation(setup);
  await interfere(fixture);
  const focusedField = fixture.phone.hostField.textField as FakeTextFieldWithIds;
  const texts = [fixture.field.text, focusedField.text];
  const { currentIndex } = fixture.tracker.getState();
  await runTimersUntil(fixture.tracker.performUndo());
  expect([fixture.field.text, focusedField.text]).toEqual(texts);
  expect(fixture.tracker.getState().currentIndex).toBe(currentIndex);
});

it.each([0, 1, 5, 20, 40, 60, 80])("loses no character %i ms after an undo", async (delayMs) => {
  const setup = { text: LETTER_TEXT, dictatedText: "See you.", reportDelay: 40 };
  const tapFixture = await openDictation(setup);
  const undo = tapFixture.tracker.performUndo();
  await advanceTime(delayMs);
  tapFixture.tapAt(3);
  await runTimersUntil(undo);
  expect(tapFixture.field.text).toBe(LETTER_TEXT);

  const typingFixture = await openDictation(setup);
  const secondUndo = typingFixture.tracker.performUndo();
  await advanceTime(delayMs);
  const typing = typingFixture.input.edit("typing", () => typingFixture.input.insertText("x"));
  await runTimersUntil(Promise.all([secondUndo, typing]));
  expect(typingFixture.field.text).toBe(`${LETTER_TEXT}x`);
});

it("leaves the text to an app that changes it twice during an undo", async () => {
  const dictatedText = "One, two, three, four, five, six, seven.\n\n";
  const fixture = await openDictation({ text: "", dictatedText, reportDelay: 100, textWindow: 10 });
  const { phone, field, tapAt, tracker } = fixture;
  const deleteInHost = (start: number, end: number) => {
    phone.hostField.hostWillChange();
    field.replace(start, end, "");
    phone.hostField.hostDidChange();
  };
  tapAt(12);
  const undo = tracker.performUndo();
  await advanceTime(400);
  deleteInHost(24, 38);
  await advanceTime(350);
  deleteInHost(11, 19);
  await runTimersUntil(undo);
  expect(field.text).toBe("One, two, tur, fn.\n\n");
});

it("touches nothing on the way through a text that repeats itself", async () => {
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
  tapAt(0);
  await advanceTime(350);
  phone.hostField.hostWillChange();
  await runTimersUntil(undo);
  expect(["and and and and ", "and and and and hello "]).toContain(field.text);
});

it("takes back a text that was selected as soon as it stood there", async () => {
  const { input, field, tapAt, tracker, phone } = await openDictation({
    text: "and",
    dictatedText: "",
    behavior: "trims",
  });
  const insertion = tracker.insertText(" so on ");
  await advanceTime(30);
  field.select(3, field.text.length);
  phone.hostField.hostDidChange();
  await advanceTime(60);
  tapAt(field.text.length);
  await runTimersUntil(insertion);
  await input.waitForHost();
  await runTimersUntil(tracker.performUndo());
  expect(field.text).toBe("and");
});
