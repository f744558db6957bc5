import { afterEach, expect, test, vi } from "vitest";
import type { FakeTextField } from "../../../phone/testing/FakeTextField";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { openTypingPage, pass } from "./testing/openTypingPage";

afterEach(() => vi.useRealTimers());

/** A page on an engine whose answers take as long as the test says, one after the other. */
async function openSlowPage(id: string, delayOf: (answer: number) => number, settings = {}) {
  const phone = new FaultyPhone(settings);
  const page = await openTypingPage(id, phone);
  vi.useFakeTimers({ toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
  let answers = 0;
  phone.trouble = (step) =>
    step.startsWith("RimeEngineModule.process") ? { delay: delayOf(answers++) } : {};
  return page;
}

async function wait(milliseconds: number): Promise<void> {
  for (let time = 0; time < milliseconds; time += 20) await pass(20);
}

const once = (answer: number) => (answer === 3 ? 300 : 0);
const always = () => 80;

test.each([
  ["en-US:qwerty", "hello␣there", once, "hello there"],
  ["en-US:qwerty", "hello␣there", always, "hello there"],
  ["ko-KR:dubeolsik", "gksrmf", once, "한글"],
  ["ko-KR:dubeolsik", "gksrmf", always, "한글"],
  ["zh-CN:pinyin_full", "nihao␣", once, "你好"],
  ["zh-CN:pinyin_full", "nihao␣", always, "你好"],
])("%s: %s, and the page turns while keys are on their way", async (id, keys, delays, text) => {
  const page = await openSlowPage(id, delays);
  const typed = page.type(keys);
  await wait(100);
  const turned = page.engine.leave();
  const opened = page.show("de-DE:qwertz");
  await wait(2000);
  await Promise.all([typed, turned, opened]);
  expect(page.field.text).toBe(text);
});

test.each([
  ["en-US:qwerty", "Hex⌫", "l", "Hel", "Help"],
  ["ko-KR:dubeolsik", "gk", "s", "한", "한"],
  ["zh-CN:pinyin_9key", "64", "4", "ni h", "你好"],
])("%s: a word that begins before the engine is there is composed whole", async (...row) => {
  const [id, early, later, text, word] = row;
  const phone = new FaultyPhone();
  phone.trouble = (step) => (step === "RimeEngineModule.initialize" ? { delay: 200 } : {});
  const page = await openTypingPage("de-DE:qwertz", phone);
  await page.type("so");
  await page.engine.leave();
  await page.type("␣");
  const opened = page.show(id);
  await page.type(early);
  await opened;
  await page.type(later);
  expect(page.field.text).toBe(`so ${text}`);
  expect(page.words()[0]).toBe(word);
});

test.each([
  ["hello ni", 5, 5],
  ["ni there", 2, 8],
])(
  "%s: letters from before the engine was there stay when the caret has left them",
  async (...now) => {
    const phone = new FaultyPhone();
    phone.trouble = (step) => (step === "RimeEngineModule.initialize" ? { delay: 200 } : {});
    const page = await openTypingPage("de-DE:qwertz", phone);
    const opened = page.show("zh-CN:pinyin_full");
    await page.type("ni");
    phone.hostWrites(...now);
    expect(await opened).toBe(true);
    expect(page.field.text).toBe(now[0]);
  },
);

test("letters from before the engine was there never move to another field", async () => {
  const phone = new FaultyPhone();
  const page = await openTypingPage("de-DE:qwertz", phone);
  let next: Promise<FakeTextField> | undefined;
  phone.trouble = (step) => {
    if (!/process|setInput/.test(step)) return { delay: step.endsWith("initialize") ? 200 : 0 };
    next ??= page.openField();
    return { delay: 100 };
  };
  const opened = page.show("zh-CN:pinyin_full");
  await page.type("ni");
  await opened;
  expect([page.field.text, (await next)?.text]).toEqual(["ni", ""]);
});

test("letters on their way when another field comes reach no field", async () => {
  const page = await openSlowPage("en-US:qwerty", always);
  page.type("hello");
  await wait(200);
  const next = await page.openField();
  page.type("you");
  await wait(1000);
  expect([page.field.text, next.text]).toEqual(["he", "you"]);
});

test.each([
  ["en-US:qwerty", "hello␣there", "hello there"],
  ["zh-CN:pinyin_full", "nihao␣", "你好"],
  ["ko-KR:dubeolsik", "gksrmf", "한글"],
])("%s: an app that announces the same field anew costs nothing of %s", async (id, keys, text) => {
  for (const keepsComposing of [true, false]) {
    const page = await openSlowPage(id, always, { reportDelay: 50 });
    page.type(keys.slice(0, -1));
    await wait(200);
    if (!keepsComposing) page.phone.field.endComposing();
    page.phone.keyboard.show();
    await wait(100);
    // Behind the letters that were on their way.
    page.type(keys.slice(-1));
    await wait(2000);
    expect(page.field.text).toBe(text);
    vi.useRealTimers();
  }
});

test.each([
  ["en-US:qwerty", "hel", "the", "the"],
  ["ja-JP:kana_12key_flick", "にほ", "んご", "んご"],
  ["ko-KR:dubeolsik", "dkssud", "gks", "한"],
  ["ko-KR:dubeolsik", "dkssud", "⌫gks", "한"],
  ["ko-KR:dubeolsik", "dkssud", "⌫", ""],
  ["zh-CN:pinyin_full", "niha", "haoma", "hao ma"],
  ["zh-CN:pinyin_full", "⌫gg", "n", "n"],
  ["zh-CN:pinyin_9key", "64", "64", "ni"],
])("%s: an app takes %s in silence, and %s begins the next text", async (id, sent, keys, text) => {
  for (const reportDelay of [0, 60, 150, 400, 1000]) {
    const page = await openSlowPage(id, () => 0, { reportDelay });
    page.type(sent);
    await wait(300);
    page.field.text = "";
    page.field.select(0, 0);
    await wait(200);
    for (const key of keys) {
      page.phone.emit("keyboard", "onNativeTouchStart", { touches: [{ id: 0, x: 0, y: 0 }] });
      await wait(60);
      page.type(key);
      await wait(60);
    }
    await wait(3000);
    expect([reportDelay, page.field.text]).toEqual([reportDelay, text]);
    vi.useRealTimers();
  }
});

test.each([
  ["zh-CN:pinyin_9key", "6⏎⌫62", "na", "62"],
  ["en-US:qwerty", "⌫n⌫neee", "neee", "neee"],
  ["ja-JP:kana_12key_flick", "んあ␣⌫⌫んあ", "んあ", "んあ"],
  ["zh-CN:pinyin_full", "d⏎␣⌫⌫d", "d", "d"],
])("%s: who empties the field with %s composes %s on", async (id, keys, text, input) => {
  const page = await openSlowPage(id, () => 0, { reportDelay: 80 });
  for (const key of keys) {
    page.type(key);
    await wait(20);
  }
  await wait(2000);
  expect([page.field.text, page.state().input]).toEqual([text, input]);
});

test("a word is composed in an app that never tells its text", async () => {
  const page = await openSlowPage("ko-KR:dubeolsik", () => 0, { textWindow: 0 });
  for (const key of "gks") {
    page.type(key);
    await wait(100);
  }
  expect(page.field.text).toBe("한");
});

test.each([
  ["en-US:qwerty", "im", "[I'm]", "ab im"],
  ["ko-KR:dubeolsik", "gks", "k", "abㅏ 한"],
])("%s: a tap ends %s in an app that never tells its text", async (id, word, next, text) => {
  const page = await openSlowPage(id, () => 0, { textWindow: 0 });
  page.field.replace(0, 0, "ab ");
  page.type(word);
  await wait(100);
  page.field.select(2, 2);
  page.phone.field.hostDidChange();
  await wait(100);
  page.type(next);
  await wait(100);
  expect(page.field.text).toBe(text);
});

test("a word stays when a busy app tells of a change without its text", async () => {
  const page = await openSlowPage("ko-KR:dubeolsik", () => 0);
  page.type("gks");
  await wait(100);
  page.phone.emit("keyboard", "onTextDidChange", {});
  await wait(100);
  expect([page.field.text, page.state().input]).toEqual(["한", "gks"]);
});

test("a change that is announced and never comes leaves words whole", async () => {
  const page = await openSlowPage("zh-CN:pinyin_full", () => 0, { reportDelay: 120 });
  page.phone.field.hostWillChange();
  await wait(20);
  page.type("ni");
  // What the host told last is old just as the time for its answers ends.
  await wait(440);
  page.type("h");
  await wait(100);
  page.type("ao␣");
  await wait(600);
  expect(page.field.text).toBe("你好");
});

test.each([
  ["zh-CN:pinyin_full", "niha", "o", "ni hao"],
  ["ja-JP:kana_12key_flick", "にほ", "ん", "にほん"],
  ["ko-KR:dubeolsik", "gks", "r", "한ㄱ"],
])("%s: %s stays when the keyboard's process ends, and %s follows", async (id, word, key, text) => {
  const phone = new FaultyPhone();
  const { field, type } = await openTypingPage(id, phone);
  await type(word);
  const next = await openTypingPage(id, phone, field);
  await next.type(key);
  expect(field.text).toBe(text);
});

test("an engine that fails in the middle of a word leaves the word, and composes the next one", async () => {
  const phone = new FaultyPhone();
  const page = await openTypingPage("zh-CN:pinyin_full", phone);
  await page.type("ni");
  phone.trouble = (step) => ({ fails: step.startsWith("RimeEngineModule.") });
  await page.type("h");
  phone.trouble = () => ({});
  await page.type("⌫hao␣");
  expect(page.field.text).toBe("ni好");
});
