import { afterEach, expect, test, vi } from "vitest";
import type { FakeTextField } from "../../../phone/testing/FakeTextField";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { advanceTime, openTypingPage } from "./testing/openTypingPage";

afterEach(() => vi.useRealTimers());

/**
 * Opens a typing page with a slow engine. `getDelayMs` returns how long the engine takes for each
 * key.
 */
async function openSlowPage(id: string, getDelayMs: (callIndex: number) => number, settings = {}) {
  const phone = new FaultyPhone(settings);
  const page = await openTypingPage(id, phone);
  vi.useFakeTimers({ toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
  let callCount = 0;
  phone.getFault = (callName) =>
    callName.startsWith("RimeEngineModule.process") ? { delayMs: getDelayMs(callCount++) } : {};
  return page;
}

async function wait(durationMs: number): Promise<void> {
  for (let elapsedMs = 0; elapsedMs < durationMs; elapsedMs += 20) await advanceTime(20);
}

const delayFourthCall = (callIndex: number) => (callIndex === 3 ? 300 : 0);
const delayEveryCall = () => 80;

test.each([
  ["en-US:qwerty", "hello␣there", delayFourthCall, "hello there"],
  ["en-US:qwerty", "hello␣there", delayEveryCall, "hello there"],
  ["ko-KR:dubeolsik", "gksrmf", delayFourthCall, "한글"],
  ["ko-KR:dubeolsik", "gksrmf", delayEveryCall, "한글"],
  ["zh-CN:pinyin_full", "nihao␣", delayFourthCall, "你好"],
  ["zh-CN:pinyin_full", "nihao␣", delayEveryCall, "你好"],
])(
  "%s: key presses (%s) aren't lost if the user switches keyboard pages before they are processed",
  async (id, keys, getDelayMs, text) => {
    const page = await openSlowPage(id, getDelayMs);
    const typing = page.typeKeys(keys);
    await wait(100);
    const leaving = page.engine.deactivate();
    const opening = page.switchPage("de-DE:qwertz");
    await wait(2000);
    await Promise.all([typing, leaving, opening]);
    expect(page.field.text).toBe(text);
  },
);

test.each([
  ["en-US:qwerty", "Hex⌫", "l", "Hel", "Help"],
  ["ko-KR:dubeolsik", "gk", "s", "한", "한"],
  ["zh-CN:pinyin_9key", "64", "4", "ni h", "你好"],
])(
  "%s: letters typed before the engine has started are included in the composed word",
  async (...row) => {
    const [id, earlyKeys, laterKeys, text, word] = row;
    const phone = new FaultyPhone();
    phone.getFault = (callName) =>
      callName === "RimeEngineModule.initialize" ? { delayMs: 200 } : {};
    const page = await openTypingPage("de-DE:qwertz", phone);
    await page.typeKeys("so");
    await page.engine.deactivate();
    await page.typeKeys("␣");
    const opening = page.switchPage(id);
    await page.typeKeys(earlyKeys);
    await opening;
    await page.typeKeys(laterKeys);
    expect(page.field.text).toBe(`so ${text}`);
    expect(page.getCandidateTexts()[0]).toBe(word);
  },
);

test.each([
  ["hello ni", 5, 5],
  ["ni there", 2, 8],
])(
  "doesn't compose letters typed before the engine has started if the cursor has moved away (text: %s)",
  async (...hostText) => {
    const phone = new FaultyPhone();
    phone.getFault = (callName) =>
      callName === "RimeEngineModule.initialize" ? { delayMs: 200 } : {};
    const page = await openTypingPage("de-DE:qwertz", phone);
    const opening = page.switchPage("zh-CN:pinyin_full");
    await page.typeKeys("ni");
    phone.changeHostText(...hostText);
    expect(await opening).toBe(true);
    expect(page.field.text).toBe(hostText[0]);
  },
);

test("letters typed before the engine has started are never inserted into a different field", async () => {
  const phone = new FaultyPhone();
  const page = await openTypingPage("de-DE:qwertz", phone);
  let nextField: Promise<FakeTextField> | undefined;
  phone.getFault = (callName) => {
    if (!/process|setInput/.test(callName))
      return { delayMs: callName.endsWith("initialize") ? 200 : 0 };
    nextField ??= page.focusNewField();
    return { delayMs: 100 };
  };
  const opening = page.switchPage("zh-CN:pinyin_full");
  await page.typeKeys("ni");
  await opening;
  expect([page.field.text, (await nextField)?.text]).toEqual(["ni", ""]);
});

test("when another field gets focus, discards typed letters that haven't been processed yet", async () => {
  const page = await openSlowPage("en-US:qwerty", delayEveryCall);
  page.typeKeys("hello");
  await wait(200);
  const nextField = await page.focusNewField();
  page.typeKeys("you");
  await wait(1000);
  expect([page.field.text, nextField.text]).toEqual(["he", "you"]);
});

test.each([
  ["en-US:qwerty", "hello␣there", "hello there"],
  ["zh-CN:pinyin_full", "nihao␣", "你好"],
  ["ko-KR:dubeolsik", "gksrmf", "한글"],
])(
  "%s: key presses (%s) aren't lost if the host app sends a second focus event for the same field",
  async (id, keys, text) => {
    for (const keepsComposing of [true, false]) {
      const page = await openSlowPage(id, delayEveryCall, { reportDelay: 50 });
      page.typeKeys(keys.slice(0, -1));
      await wait(200);
      if (!keepsComposing) page.phone.hostField.finishComposing();
      page.phone.keyboard.show();
      await wait(100);
      // This key is queued after those that are still being processed.
      page.typeKeys(keys.slice(-1));
      await wait(2000);
      expect(page.field.text).toBe(text);
      vi.useRealTimers();
    }
  },
);

test.each([
  ["en-US:qwerty", "hel", "the", "the"],
  ["ja-JP:kana_12key_flick", "にほ", "んご", "んご"],
  ["ko-KR:dubeolsik", "dkssud", "gks", "한"],
  ["ko-KR:dubeolsik", "dkssud", "⌫gks", "한"],
  ["ko-KR:dubeolsik", "dkssud", "⌫", ""],
  ["zh-CN:pinyin_full", "niha", "haoma", "hao ma"],
  ["zh-CN:pinyin_full", "⌫gg", "n", "n"],
  ["zh-CN:pinyin_9key", "64", "64", "ni"],
])(
  "%s: text (%s) that the host app cleared without a change event doesn't reappear when the user types %s",
  async (id, sentKeys, keys, text) => {
    for (const reportDelay of [0, 60, 150, 400, 1000]) {
      const page = await openSlowPage(id, () => 0, { reportDelay });
      page.typeKeys(sentKeys);
      await wait(300);
      page.field.text = "";
      page.field.select(0, 0);
      await wait(200);
      for (const key of keys) {
        page.phone.emit("keyboard", "onNativeTouchStart", { touches: [{ id: 0, x: 0, y: 0 }] });
        await wait(60);
        page.typeKeys(key);
        await wait(60);
      }
      await wait(3000);
      expect([reportDelay, page.field.text]).toEqual([reportDelay, text]);
      vi.useRealTimers();
    }
  },
);

test.each([
  ["zh-CN:pinyin_9key", "6⏎⌫62", "na", "62"],
  ["en-US:qwerty", "⌫n⌫neee", "neee", "neee"],
  ["ja-JP:kana_12key_flick", "んあ␣⌫⌫んあ", "んあ", "んあ"],
  ["zh-CN:pinyin_full", "d⏎␣⌫⌫d", "d", "d"],
])(
  "%s: composes words again after the user has deleted all text: typing %s results in %s",
  async (id, keys, text, input) => {
    const page = await openSlowPage(id, () => 0, { reportDelay: 80 });
    for (const key of keys) {
      page.typeKeys(key);
      await wait(20);
    }
    await wait(2000);
    expect([page.field.text, page.getState().input]).toEqual([text, input]);
  },
);

test("composes words even if the host app never reports the field's text", async () => {
  const page = await openSlowPage("ko-KR:dubeolsik", () => 0, { textWindow: 0 });
  for (const key of "gks") {
    page.typeKeys(key);
    await wait(100);
  }
  expect(page.field.text).toBe("한");
});

test.each([
  ["en-US:qwerty", "im", "[I'm]", "ab im"],
  ["ko-KR:dubeolsik", "gks", "k", "abㅏ 한"],
])(
  "%s: stops composing %s when the user taps elsewhere, even if the host app never reports its text",
  async (id, word, nextKeys, text) => {
    const page = await openSlowPage(id, () => 0, { textWindow: 0 });
    page.field.replace(0, 0, "ab ");
    page.typeKeys(word);
    await wait(100);
    page.field.select(2, 2);
    page.phone.hostField.onHostTextDidChange();
    await wait(100);
    page.typeKeys(nextKeys);
    await wait(100);
    expect(page.field.text).toBe(text);
  },
);

test("keeps composing when the host app's change event doesn't include the field's text", async () => {
  const page = await openSlowPage("ko-KR:dubeolsik", () => 0);
  page.typeKeys("gks");
  await wait(100);
  page.phone.emit("keyboard", "onTextDidChange", {});
  await wait(100);
  expect([page.field.text, page.getState().input]).toEqual(["한", "gks"]);
});

test("keeps composing when the host app announces a text change but never sends the change event", async () => {
  const page = await openSlowPage("zh-CN:pinyin_full", () => 0, { reportDelay: 120 });
  page.phone.hostField.onHostTextWillChange();
  await wait(20);
  page.typeKeys("ni");
  // Press the next key just before the default timeout of `waitForHostReports` (500 ms), while the
  // host app's last report is outdated.
  await wait(440);
  page.typeKeys("h");
  await wait(100);
  page.typeKeys("ao␣");
  await wait(600);
  expect(page.field.text).toBe("你好");
});

test.each([
  ["zh-CN:pinyin_full", "niha", "o", "ni hao"],
  ["ja-JP:kana_12key_flick", "にほ", "ん", "にほん"],
  ["ko-KR:dubeolsik", "gks", "r", "한ㄱ"],
])(
  "%s: the composing text %s isn't lost if the keyboard is killed before the user types %s",
  async (id, word, key, text) => {
    const phone = new FaultyPhone();
    const { field, typeKeys } = await openTypingPage(id, phone);
    await typeKeys(word);
    const restartedPage = await openTypingPage(id, phone, field);
    await restartedPage.typeKeys(key);
    expect(field.text).toBe(text);
  },
);

test("if the engine fails while a word is being composed, commits the letters typed so far", async () => {
  const phone = new FaultyPhone();
  const page = await openTypingPage("zh-CN:pinyin_full", phone);
  await page.typeKeys("ni");
  phone.getFault = (callName) => ({ shouldFail: callName.startsWith("RimeEngineModule.") });
  await page.typeKeys("h");
  phone.getFault = () => ({});
  await page.typeKeys("⌫hao␣");
  expect(page.field.text).toBe("ni好");
});
