import { beforeEach, expect, it, vi } from "vitest";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";
import { openTypingPage, startKeyboard } from "./testing/openTypingPage";

beforeEach(() => () => vi.useRealTimers());

type Page = Awaited<ReturnType<typeof openTypingPage>>;

/**
 * Taps one key after another. "o@400" holds it so long, and "o@400-30" slides
 * the finger that far to the right and, with a second number, down.
 */
async function type(page: Page, keys: string): Promise<string> {
  for (const word of keys.split(" ")) {
    const [, name = "", hold = 40, x = 0, y = 0] =
      /^(.+?)(?:@(\d+)(?:([+-]\d+)([+-]\d+)?)?)?$/.exec(word) ?? [];
    await page.press(page.key(name));
    await page.pass(Number(hold));
    if (x || y) await page.slide(Number(x), Number(y));
    await page.lift();
    await page.pass(40);
  }
  await page.pass(200);
  return page.field.text;
}

it.each([
  ["de-DE:qwertz", "H a l l o", "Hallo"],
  ["de-DE:qwertz", "A shift D a", "ADa"],
  ["de-DE:qwertz", "shift shift A B shift c", "ABc"],
  // Quick capitals one after another are no double tap on shift.
  ["de-DE:qwertz", "A shift B shift C d", "ABCd"],
  ["de-DE:qwertz", "123 7 ABC space x shift Y", "7 xY"],
  ["de-DE:qwertz", "N o c h backspace return", "Noc\n"],
  ["de-DE:qwertz", "gap:a gap:l 123 7 8 gap:backspace", "Al7"],
  // A held letter: its first variant, the one under the finger, or the last.
  ["de-DE:qwertz", "S s@400 o@400-45 o@400-300", "Sßòø"],
  ["de-DE:qwertz", "S@400 a@400+10 q@400", "ẞäq"],
  // In a menu too wide to begin over its key, a finger that moves up takes what it finds there.
  ["en-US:qwerty", "E e@400 e@400+0-60 e@400+0+60", "Eeèe"],
  ["nb-NO:qwerty", "123 KR kr", "KRkr"],
  ["ca:qwerty", "L l@400-80 123 2@400", "Ll·l2n"],
  ["es-ES:qwerty", "123 ?@400", "¿"],
  // Without an engine the letters of the six that compose stand for themselves.
  ["ko-KR:dubeolsik", "ㅁ shift ㅃ ㅂ@400+40", "aQQ"],
  ["zh-CN:pinyin_full", "n shift I a@400", "nIā"],
  ["zh-CN:pinyin_9key", "ABC ABC GHI@400-60 @#.@400+0-60 换行", "22g#\n"],
])("%s: %s types %j", async (id, keys, text) => {
  const page = await openTypingPage(`ime:${id}`);
  expect(await type(page, keys)).toBe(text);
});

it.each([
  ["た た", "ち"],
  ["た た た た た た", "た"],
  ["た な た", "たなた"],
  // What the last tap typed has gone.
  ["な た backspace@405 た", "なた"],
  ["や や や や", "や"],
  ["､｡?! ､｡?!", "、、"],
  // Held or at once, a finger chooses by where it goes; where nothing lies, it stays.
  ["あ@400-60 あ@40+30 わ@40+0+30 や@40-30", "いえわ「"],
  ["あ rotateCounterClockwise", "お"],
  ["^_^ cursorRight rotateCounterClockwise", "^_^"],
  ["ABC ABC ABC a/A JKL@40-20", "Bk"],
  ["ABC ☆123 1 1 2@40+0-30 rotateClockwise", "☆€"],
])("ja-JP: %s types %j", async (keys, text) => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick");
  expect(await type(page, keys)).toBe(text);
});

it.each([
  ["ABC ABC ABC", "xb"],
  ["ABC ABC a/A", "xA"],
  ["ABC ABC rotateCounterClockwise", "xc"],
])("ja-JP: %s types %j into an app that tells of it a second late", async (keys, text) => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick", "x");
  page.phone.settings.change({ reportDelay: 1000 });
  await type(page, keys);
  await page.pass(3000);
  expect(page.field.text).toBe(text);
});

it("takes no selection for the last letter", async () => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick", "かabc");
  page.field.select(1, 4);
  page.phone.field.hostDidChange();
  expect(await type(page, "rotateCounterClockwise")).toBe("かabc");
  page.field.select(2, 4);
  page.phone.field.hostDidChange();
  expect(await type(page, "ABC a/A")).toBe("かabc");
});

it("replaces nothing but what the tap before has typed", async () => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick", "東京です");
  await type(page, "ABC");
  const tap = () => type(page, "ABC");
  await tap();
  page.field.select(2, 2);
  page.phone.field.hostDidChange();
  expect(await tap()).toBe("東京bですa");
});

it.each([
  ["", "G"],
  ["Hello there ", "g"],
  ["Hello there.", "G"],
  ["“Hello there!” ", "G"],
  ["Hello there\n", "G"],
  ["「你好。」", "G"],
  ["Call me at 3.5", "g"],
  ["", "g", 4],
  ["", "g", 6],
  ["", "g", 7],
])("after %j a page opens for %s (field of type %s)", async (text, letter, keyboardType = 0) => {
  const page = await openTypingPage("ime:de-DE:qwertz", text, { keyboardType });
  expect(await type(page, letter)).toBe(text + letter);
});

it("looks at the text whenever it comes into view and at each new field", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz");
  await type(page, "H i");
  const look = async (text: string) => {
    page.turn(1);
    page.phone.field.hostWillChange();
    page.field.replace(0, page.field.text.length, text);
    page.phone.field.hostDidChange();
    await page.pass(100);
    page.turn(0);
    await page.pass(100);
    return page.info().shiftState;
  };
  expect([await look("Hallo "), await look("Hallo. ")]).toEqual(["off", "shift"]);
  await type(page, "A");
  page.phone.focusField(new FakeTextField());
  await page.pass(100);
  expect(page.info().shiftState).toBe("shift");
  await type(page, "A shift shift");
  expect(await look("Hallo ")).toBe("capsLock");
  page.phone.blurField();
  await page.pass(100);
  expect(await look("Hallo ")).toBe("off");
});

it("writes on in a sentence whose end has been deleted, or into which a finger has tapped", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "Thank you.");
  expect(await type(page, "backspace space n")).toBe("Thank you n");
  const next = await openTypingPage("ime:de-DE:qwertz", "Thank you.");
  next.field.select(5, 5);
  next.phone.field.hostDidChange();
  await next.pass(100);
  expect(await type(next, "s")).toBe("Thanks you.");
});

it("puts no capital into a word that begins before the app tells that its field is empty", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "x");
  page.phone.settings.change({ reportDelay: 200 });
  expect(await type(page, "backspace h a l l o")).toBe("hallo");
});

it("knows a swipe from a letter although it hears of either too late", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz");
  await page.swipeUnheard(page.key("T"), -60);
  await page.pass(1000);
  expect(await type(page, "T e")).toBe("Te");
  await page.press(page.key("n"));
  page.stall(350);
  await page.slide(-60);
  await page.pass(400);
  // Another finger neither types nor keeps the page.
  await page.press(page.key("e"), 1);
  await page.pass(250);
  await page.slide(-140);
  await page.lift();
  await page.lift(1);
  await page.pass(1000);
  expect([page.field.text, page.page()]).toEqual(["Te", 1]);
  const kana = await openTypingPage("ime:ja-JP:kana_12key_flick");
  await kana.swipeUnheard(kana.key("か"), 60);
  await kana.swipeUnheard(kana.key("か"), -60);
  await kana.pass(1000);
  expect([kana.field.text, kana.page()]).toEqual(["けき", 0]);
});

it("types no key under a candidate that was tapped, however late it hears of the finger", async () => {
  const page = await openTypingPage("ime:zh-CN:pinyin_full");
  const key = page.key("l");
  page.openCandidates();
  await page.swipeUnheard(key, 0, 0, page.closeCandidates);
  expect(page.field.text).toBe("");
  expect(await type(page, "l")).toBe("l");
});

it("chooses the word that was tapped, however late the views feel the finger", async () => {
  const page = await openTypingPage("ime:en-US:qwerty", "", { composes: true });
  await page.tapUnfelt({ point: page.key("H") });
  const word = page.word(1);
  await page.tapUnfelt({ point: { x: 100, y: 38 }, choose: word?.choose });
  expect(page.field.text).toBe(`${word?.word.text} `);
});

it("writes each sign of several that were tapped while nobody could feel it", async () => {
  const page = await openTypingPage("ime:zh-CN:pinyin_9key", "", { composes: true });
  const taps = ["，", "。", "？"].map((sign, place) => ({
    point: { x: 20, y: 80 + 30 * place },
    choose: () => page.type(() => page.writeSign(sign)),
  }));
  await page.tapUnfelt(...taps);
  expect(page.field.text).toBe("，。？");
});

it("sends what was typed a moment ago, and nothing from an empty field", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "", { isReturnKeyDisabled: true });
  expect(await type(page, "return")).toBe("");
  expect(await type(page, "A return")).toBe("A\n");
});

it("moves the caret under a finger that holds the space bar, and then types no blank", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "Dear Nora");
  await page.press(page.key("space"));
  await page.pass(320);
  expect(page.info().isCursorMoving).toBe(true);
  await page.slide(-12);
  await page.slide(-13);
  await page.lift();
  await page.pass(100);
  expect([page.field.start, page.info().isCursorMoving]).toEqual([4, false]);
  expect(await type(page, "space")).toBe("Dear  Nora");
});

it.each([10, 20, 30])("stops beside an emoji in an app that shows %i units", async (textWindow) => {
  const family = "👨‍👩‍👧";
  const page = await openTypingPage("ime:de-DE:qwertz", family.repeat(9));
  page.phone.settings.change({ textWindow });
  await page.press(page.key("space"));
  await page.pass(320);
  for (const line of [-10, -10, 10]) {
    const { start } = page.field;
    await page.slide(0, line);
    await page.pass(100);
    expect(Math.sign(page.field.start - start)).toBe(Math.sign(line));
    expect(page.field.start % family.length).toBe(0);
  }
  await page.lift();
});

it("writes no word on that the caret has left, however late the app tells of it", async () => {
  const page = await openTypingPage("ime:en-US:qwerty", "", { composes: true });
  page.phone.settings.change({ reportDelay: 500 });
  await type(page, "H space@900-5 e");
  expect(page.composed().input).toBe("e");
  expect(page.field.text).toBe("eH");
});

it("deletes on while backspace is held, and no more when it is let go", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "0123456789");
  await page.press(page.key("backspace"));
  await page.pass(970);
  await page.lift();
  await page.pass(500);
  expect(page.field.text).toBe("01");
});

it.each([
  ["the page turns", (page: Page) => page.turn()],
  ["candidates open over the keys", (page: Page) => page.openCandidates()],
  ["the system takes the finger away", (page: Page) => page.cancel()],
])("a held key does nothing more once %s", async (_, interrupt) => {
  for (const key of ["a", "backspace", "space"]) {
    const page = await openTypingPage("ime:de-DE:qwertz", "Dear Nora");
    await page.press(page.key(key));
    await page.pass(100);
    await interrupt(page);
    await page.pass(1000);
    expect([page.field.text, page.info().overlay, page.info().isCursorMoving]).toEqual([
      "Dear Nora",
      null,
      false,
    ]);
  }
});

it.each([
  ["あ rotateCounterClockwise", "お"],
  // The arrow ends the word, and so the space bar chooses none.
  ["あ cursorRight space", "あ "],
  ["あ ABC ☆123 1", "あ1"],
])("while Japanese is composed %s types %j", async (keys, text) => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick", "", { composes: true });
  expect(await type(page, keys)).toBe(text);
});

type Composed = [thumbs: string, text: string];

it.each<Composed>([
  ["か:0 ^_^:1 lift:0 lift:1", "が"],
  ["か:0 slide:0 な:1 lift:0 lift:1", "きな"],
  ["は:0 ^_^:1 lift:0 ^_^:2 lift:1 lift:2", "ぱ"],
])("two thumbs compose Japanese: %s gives %s", async (steps, text) => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick", "", { composes: true });
  for (const step of steps.split(" ")) {
    const [name = "", finger = ""] = step.split(":");
    if (name === "lift") await page.lift(Number(finger));
    else if (name === "slide") await page.slide(-30, 0, Number(finger));
    else await page.press(page.key(name), Number(finger));
    await page.pass(30);
  }
  await page.pass(200);
  expect(page.field.text).toBe(text);
});

it.each([true, false])(
  "a thumb that rests and drifts swallows no letter (views first: %s)",
  async (feelsViewsFirst) => {
    const page = await openTypingPage("ime:de-DE:qwertz", "", { feelsViewsFirst });
    await page.press(page.key("A"));
    for (const key of ["S", "d", "f"]) {
      await page.press(page.key(key), 1);
      await page.pass(50);
      await page.lift(1);
      await page.pass(450);
      await page.slide(12);
    }
    await page.lift();
    expect([page.field.text, page.page()]).toEqual(["Asdf", 0]);
  },
);

it.each([true, false])(
  "the second half of a double tap on a notice types nothing (views first: %s)",
  async (feelsViewsFirst) => {
    const page = await openTypingPage("ime:de-DE:qwertz", "", { feelsViewsFirst });
    const key = page.key("T");
    await page.tapNotice(key);
    await page.press(key);
    await page.lift();
    expect(page.field.text).toBe("");
    await page.pass(600);
    expect(await type(page, "T")).toBe("T");
  },
);

it("lets the page turn after a finger whose end the phone has never told", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz");
  page.phone.emit("keyboard", "onNativeTouchStart", { touches: [{ id: 0, ...page.key("N") }] });
  await page.press(page.key("E"));
  await page.pass(250);
  await page.slide(2);
  await page.lift();
  await page.pass(500);
  await page.press(page.key("t"));
  await page.slide(-60);
  await page.slide(-140);
  await page.lift();
  await page.pass(1000);
  expect(page.page()).toBe(1);
});

it("deletes and moves no further than the finger has held, however slow the host", async () => {
  const phone = new FaultyPhone();
  const openPage = await startKeyboard(phone);
  phone.trouble = (step) => (step.startsWith("KeyboardServiceModule.") ? { delay: 150 } : {});
  const page = await openPage("ime:de-DE:qwertz", "0123456789".repeat(4));
  await page.press(page.key("backspace"));
  await page.pass(1500);
  await page.lift();
  const { length } = page.field.text;
  expect(length).toBeLessThan(40);
  await page.pass(3000);
  expect(page.field.text).toHaveLength(length);
  // Lifted before the host has answered whether there is anything to delete.
  await type(page, "backspace@430");
  await page.pass(1000);
  expect(page.field.text).toHaveLength(length - 1);

  await page.press(page.key("space"));
  await page.pass(900);
  for (let slides = 0; slides < 20; slides++) {
    await page.slide(-10);
    await page.pass(20);
  }
  const { start } = page.field;
  await page.lift();
  await page.pass(3000);
  expect(start).toBeLessThan(length - 1);
  expect(page.field.start).toBe(start);
});

it("stops between characters as people see them, never within one", async () => {
  const family = "👨‍👩‍👧‍👦";
  const page = await openTypingPage("ime:de-DE:qwertz", `a${family}é`);
  const move = async (x: number, y = 0) => {
    await page.press(page.key("space"));
    await page.pass(320);
    await page.slide(x, y);
    await page.lift();
    await page.pass(100);
    return page.field.start;
  };
  expect([await move(-10), await move(5), await move(-5)]).toEqual([1, 12, 1]);
  expect([await move(0, 12), await move(0, -12)]).toEqual([page.field.text.length, 0]);
  const kana = await openTypingPage("ime:ja-JP:kana_12key_flick", `${family}!`);
  kana.field.select(0, 0);
  kana.phone.field.hostDidChange();
  expect(await type(kana, "cursorRight か")).toBe(`${family}か!`);
});

it("takes one step for a finger that had gone there and back before the first", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "See you 👍");
  page.field.select(3, 3);
  page.phone.field.hostDidChange();
  await page.press(page.key("space"));
  await page.pass(300);
  await Promise.all([page.slide(5), page.slide(-5)]);
  await page.pass(100);
  await page.slide(-5);
  await page.pass(100);
  await page.lift();
  expect(page.field.start).toBe(2);
});

it("marks what it would type, also when the finger had moved before the cross opened", async () => {
  const page = await openTypingPage("ime:zh-CN:pinyin_9key");
  await page.press(page.key("ABC"));
  await page.slide(0, -50);
  await page.pass(400);
  expect(page.info().overlay).toMatchObject({ type: "flick", choice: "top" });
});

it("begins the next message with a capital, also when the app says nothing of the last one", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz");
  expect(await type(page, "H i")).toBe("Hi");
  page.field.replace(0, 2, "");
  await page.pass(300);
  expect(await type(page, "H o")).toBe("Ho");
  // A letter that is typed before the host tells of the empty field stays small, and so does the next.
  page.phone.settings.change({ reportDelay: 150 });
  expect(await type(page, "backspace backspace")).toBe("");
  expect(await type(page, "N o")).toBe("No");
});

it("keeps the shift that begins the next message, also when the app says nothing of the last one", async () => {
  const page = await openTypingPage("ime:ko-KR:dubeolsik");
  page.phone.settings.change({ reportDelay: 60 });
  expect(await type(page, "ㅅ")).toBe("t");
  page.field.replace(0, 1, "");
  await page.pass(300);
  await type(page, "shift");
  expect(await type(page, "ㅆ")).toBe("T");
});

it("writes on in small letters when a busy app tells of a change without its text", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz");
  await type(page, "H a");
  page.phone.emit("keyboard", "onTextDidChange", {});
  await page.pass(300);
  expect(page.info().shiftState).toBe("off");
});

it("ticks only toward arms that the flick cross has, and not for who wants it silent", async () => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick");
  let ticks = 0;
  page.phone.vibrate = () => {
    ticks++;
  };
  await page.press(page.key("わ"));
  await page.pass(400);
  const opened = ticks;
  await page.slide(0, 60);
  expect(ticks).toBe(opened);
  await page.slide(0, -120);
  expect(ticks).toBe(opened + 1);
  await page.lift();
  page.setHaptics(false);
  await type(page, "わ");
  expect(ticks).toBe(opened + 1);
});
