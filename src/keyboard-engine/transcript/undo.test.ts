import { beforeEach, expect, it, vi } from "vitest";
import { FakeTextFieldWithIds, type Habit } from "../../../phone/testing/FakeTextFieldWithIds";
import { advanceTime, runTimersUntil } from "../../../phone/testing/fakeTime";
import { TestPhone } from "../../../phone/testing/phone";

beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
  return () => vi.useRealTimers();
});

const LETTER = "Dear Nora, I hope that you are well. ";
const LONG = diary(1);

/** 1,300 characters. */
function diary(month: number): string {
  const days = Array.from(
    { length: 26 },
    (_, day) => `${month}/${day + 10}: the garden is in bloom again, and so are we. `,
  );
  return days.join("");
}

interface Start {
  text: string;
  /** Where the words go; at the end, if nothing is said. */
  at?: number;
  words: string;
  habit?: Habit;
  reportDelay?: number;
  textWindow?: number;
}

/** Somebody has dictated a few words into the notes. */
async function dictate(start: Start) {
  const { text, at = text.length, words, habit, reportDelay = 0, textWindow = 1000 } = start;
  const phone = new TestPhone({ reportDelay, textWindow });
  const app = await phone.run("keyboard", async () => ({
    ...(await import("../host/keyboardInputService")),
    ...(await import("../notices/notice")),
    ...(await import("./transcriptTrackerService")),
  }));
  const { keyboardInputService: input, transcriptTrackerService: tracker } = app;
  const field = new FakeTextFieldWithIds("com.example.notes", habit);
  field.replace(0, 0, text);
  const tap = (place: number) => {
    field.select(place, place);
    phone.field.hostDidChange();
  };
  phone.focusField(field);
  tap(at);
  await advanceTime(300);
  const before = field.text;
  await runTimersUntil(tracker.insertText(words));
  await advanceTime(300);
  const notice = () => app.useNoticeState.getState().notice;
  return { phone, input, tracker, field, before, tap, notice };
}

type Person = Awaited<ReturnType<typeof dictate>>;

function change(phone: TestPhone, field: FakeTextFieldWithIds, from: string, to: string): void {
  const at = field.text.indexOf(from);
  const caret = field.end + to.length - from.length;
  phone.field.hostWillChange();
  field.replace(at, at + from.length, to);
  field.select(caret, caret);
  phone.field.hostDidChange();
}

/** As some hosts do: of several changes at once only the last is told. */
function tellTogether(phone: TestPhone): void {
  const emit = phone.emit.bind(phone);
  let latest: unknown;
  phone.emit = (app, event, payload) => {
    if (event !== "onTextDidChange") {
      emit(app, event, payload);
      return;
    }
    if (latest === undefined) {
      setTimeout(() => {
        emit(app, event, latest);
        latest = undefined;
      }, 5);
    }
    latest = payload;
  };
}

it.each<[string, Start, (person: Person) => unknown]>([
  ["longer than the host's window", { text: LETTER, words: LONG }, () => {}],
  [
    "after the keyboard was hidden",
    { text: LETTER, words: "See you." },
    async ({ phone, field }) => {
      phone.blurField();
      await advanceTime(1000);
      phone.focusField(field);
      await advanceTime(100);
    },
  ],
  [
    "from 1,500 characters away",
    { text: diary(2) + diary(3), at: 1000, words: "See you." },
    ({ tap }) => tap(2500),
  ],
  ["in a field of capitals", { text: "NORA ", words: "and Elias", habit: "capitals" }, () => {}],
  ["in a field that trims", { text: "Nora", words: " and Elias ", habit: "trims" }, () => {}],
  ["in a field that shortens", { text: LETTER, words: LONG, habit: "shortens" }, () => {}],
  [
    "in a host that tells several changes at once",
    { text: LETTER, words: "See you." },
    ({ phone }) => tellTogether(phone),
  ],
  [
    "in a slow host right after a tap",
    { text: LETTER, words: "See you.", reportDelay: 150 },
    ({ tap }) => tap(3),
  ],
  [
    "in a slow host right after a tap beside the first letter",
    { text: "", words: "A A ", reportDelay: 1000, textWindow: 10 },
    ({ tap }) => tap(1),
  ],
  [
    "in a slow host right after a tap behind an emoji, with another where its window ends",
    { text: `🙂${"a".repeat(998)}🙂 `, words: "See you. ", reportDelay: 150 },
    ({ tap }) => tap(2),
  ],
])("takes a dictation back and brings it again: %s", async (_, start, meanwhile) => {
  const person = await dictate(start);
  const { field, before, tracker } = person;
  const written = field.text;
  await meanwhile(person);
  await runTimersUntil(tracker.performUndo());
  expect(field.text).toBe(before);
  await runTimersUntil(tracker.performRedo());
  expect(field.text).toBe(written);
});

it.each([0, 150, 450, 500, 600, 1000, 1200, 1600, 3000])(
  "takes a text back whole, or says that it cannot, in a host that tells %i ms late",
  async (reportDelay) => {
    const person = await dictate({ text: LETTER, words: "See you.", reportDelay });
    const { field, before, notice, tracker } = person;
    const written = field.text;
    await advanceTime(2 * reportDelay);
    await runTimersUntil(tracker.performUndo());
    // Beyond a second and a half nothing is sure.
    const isSure = reportDelay < 1500;
    expect([field.text, notice()]).toEqual(isSure ? [before, null] : [written, expect.anything()]);
    await advanceTime(2 * reportDelay);
    expect(field.text).toBe(isSure ? before : written);
  },
);

it.each<[string, Start, (person: Person) => unknown]>([
  [
    "when a word has changed out of sight",
    { text: LETTER, words: LONG },
    ({ phone, field }) => change(phone, field, "garden", "park"),
  ],
  [
    "in another field",
    { text: "", words: "See you on Friday" },
    async ({ phone }) => {
      const other = new FakeTextFieldWithIds("com.example.notes");
      other.replace(0, 0, "Friday");
      phone.focusField(other);
      await advanceTime(100);
    },
  ],
  [
    "in another field after the keyboard was hidden",
    { text: "", words: "See you on Friday" },
    async ({ phone }) => {
      phone.blurField();
      await advanceTime(100);
      const other = new FakeTextFieldWithIds("com.example.notes");
      other.replace(0, 0, "on Friday");
      phone.focusField(other);
      await advanceTime(100);
    },
  ],
  [
    "from so far away that nothing tells the place",
    { text: [2, 3, 4, 5, 6].map(diary).join(""), at: 1000, words: "See you." },
    ({ tap }) => tap(6000),
  ],
])("leaves every field as it is: %s", async (_, start, meanwhile) => {
  const person = await dictate(start);
  await meanwhile(person);
  const now = person.phone.field.target as FakeTextFieldWithIds;
  const texts = [person.field.text, now.text];
  const { currentIndex } = person.tracker.getState();
  await runTimersUntil(person.tracker.performUndo());
  expect([person.field.text, now.text]).toEqual(texts);
  expect(person.tracker.getState().currentIndex).toBe(currentIndex);
});

it.each([0, 1, 5, 20, 40, 60, 80])("loses no character %i ms after an undo", async (time) => {
  const start = { text: LETTER, words: "See you.", reportDelay: 40 };
  const tapped = await dictate(start);
  const undo = tapped.tracker.performUndo();
  await advanceTime(time);
  tapped.tap(3);
  await runTimersUntil(undo);
  expect(tapped.field.text).toBe(LETTER);

  const typed = await dictate(start);
  const second = typed.tracker.performUndo();
  await advanceTime(time);
  const letter = typed.input.edit("typing", () => typed.input.insertText("x"));
  await runTimersUntil(Promise.all([second, letter]));
  expect(typed.field.text).toBe(`${LETTER}x`);
});

it("leaves the text to an app that changes it twice during an undo", async () => {
  const words = "One, two, three, four, five, six, seven.\n\n";
  const person = await dictate({ text: "", words, reportDelay: 100, textWindow: 10 });
  const { phone, field, tap, tracker } = person;
  const cut = (start: number, end: number) => {
    phone.field.hostWillChange();
    field.replace(start, end, "");
    phone.field.hostDidChange();
  };
  tap(12);
  const undo = tracker.performUndo();
  await advanceTime(400);
  cut(24, 38);
  await advanceTime(350);
  cut(11, 19);
  await runTimersUntil(undo);
  expect(field.text).toBe("One, two, tur, fn.\n\n");
});

it("touches nothing on the way through a text that repeats itself", async () => {
  const start = { text: "and and and and ", words: "hello ", reportDelay: 100, textWindow: 10 };
  const { phone, field, tap, tracker } = await dictate(start);
  tap(3);
  await advanceTime(120);
  const undo = tracker.performUndo();
  await advanceTime(60);
  tap(0);
  await advanceTime(350);
  phone.field.hostWillChange();
  await runTimersUntil(undo);
  expect(["and and and and ", "and and and and hello "]).toContain(field.text);
});

it("takes back a text that was selected as soon as it stood there", async () => {
  const { input, field, tap, tracker, phone } = await dictate({
    text: "and",
    words: "",
    habit: "trims",
  });
  const written = tracker.insertText(" so on ");
  await advanceTime(30);
  field.select(3, field.text.length);
  phone.field.hostDidChange();
  await advanceTime(60);
  tap(field.text.length);
  await runTimersUntil(written);
  await input.waitForHost();
  await runTimersUntil(tracker.performUndo());
  expect(field.text).toBe("and");
});
