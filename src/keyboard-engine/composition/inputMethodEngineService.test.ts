import { expect, test } from "vitest";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { signedInPhone } from "../../../phone/testing/signedInPhone";
import type { NativeResult } from "../../foundation/native/NativeResult";
import type { InputMethodEngineResult } from "./EngineSession";
import { openTypingPage } from "./testing/openTypingPage";
import { phoneWithEngine } from "./testing/phoneWithEngine";

test.each([
  ["en-US:qwerty", "hel", "hel", "help hello"],
  ["en-US:qwerty", "Hel␣", "Hel ", ""],
  ["en-US:qwerty", "th[that]i⌫", "that ", ""],
  ["en-US:qwerty", "im[I'm]⏎", "I'm \n", ""],
  ["en-US:qwerty", "hel.lo⏎", "hel.lo\n", ""],
  ["zh-CN:pinyin_full", "nihao", "ni hao", "你好"],
  ["zh-CN:pinyin_full", "nihao␣", "你好", ""],
  ["zh-CN:pinyin_full", "nihao⏎", "nihao", ""],
  ["zh-CN:pinyin_full", "nihaoma[你]", "你hao ma", ""],
  ["zh-CN:pinyin_full", "nihaoma[你]⌫", "ni hao ma", "你好吗"],
  ["zh-CN:pinyin_full", "nihaoma[你][好]⌫⌫", "你hao m", ""],
  ["zh-CN:pinyin_full", "ni[你]⌫", "", ""],
  ["zh-CN:pinyin_full", "n⌫", "", ""],
  ["zh-TW:pinyin_full", "women␣", "我們", ""],
  ["zh-CN:pinyin_9key", "64426", "ni hao", "你好"],
  ["zh-CN:pinyin_9key", "64426[mi]", "mi gao", "米高"],
  ["zh-CN:pinyin_9key", "6441⏎", "nig", ""],
  ["zh-CN:pinyin_9key", "64426␣⏎", "你好\n", ""],
  ["zh-CN:pinyin_9key", "n4426␣", "你好", ""],
  ["ko-KR:dubeolsik", "gksrmf", "한글", "한글"],
  ["ko-KR:dubeolsik", "gksrmf⌫", "한그", "한그"],
  ["ko-KR:dubeolsik", "gksrmf␣dkssud⏎", "한글 안녕", ""],
  ["ja-JP:kana_12key_flick", "にほんご", "にほんご", "日本語"],
  ["ja-JP:kana_12key_flick", "わたしは␣", "私は", ""],
  ["ja-JP:kana_12key_flick", "は小小か小⏎", "ぱが", ""],
  ["ja-JP:kana_12key_flick", "きょうはいい[今日]⌫", "きょうはいい", "今日はいい"],
])("%s: %s gives %j", async (id, keys, text, words) => {
  const page = await openTypingPage(id);
  await page.type(keys);
  expect(page.field.text).toBe(text);
  expect(page.words().slice(0, words.split(" ").length).join(" ")).toMatch(words);
  expect(page.state().isComposing).toBe(words !== "" || /\[你\]$|⌫⌫$/.test(keys));
});

test("a word that only the server knows stands among the others, with what may follow it", async () => {
  const { phone } = await signedInPhone();
  const page = await openTypingPage("en-US:qwerty", phone);
  await page.type("and seeyou");
  await expect.poll(page.words).toContain("see you");
  await page.type("[see you]");
  expect(page.words()).toEqual(["soon", "tomorrow"]);
  await page.type("tom");
  await expect
    .poll(() => page.state().candidates)
    .toContainEqual(
      expect.objectContaining({
        text: "tomorrow",
        source: "server",
        followUps: ["morning", "evening"],
      }),
    );
  await page.type("[tomorrow]");
  expect(page.words()).toEqual(["morning", "evening"]);
  await page.type("[morning]");
  expect(page.field.text).toBe("and see you tomorrow morning ");
  expect(page.words()).toEqual([]);
});

test("a word of the server that comes late is for no other letters", async () => {
  const { phone, server } = await signedInPhone();
  const page = await openTypingPage("en-US:qwerty", phone);
  const shown = new Set<string>();
  page.subscribe(() => {
    for (const word of page.words()) shown.add(word);
  });
  const path = "/keyboard/suggest";
  const answered = () => server.control.log().filter((each) => each.path === path);
  server.control.addRule({ path, times: 1, delay: 200 });
  await page.type("seeyou");
  await expect.poll(() => server.control.next(path)).toBeNull();
  await page.type("␣");
  await expect.poll(answered).toHaveLength(1);
  await page.type("hel");
  await expect.poll(answered).toHaveLength(2);
  expect(shown).toContain("help");
  expect(shown).not.toContain("see you");
});

test("the server's words have the capitals that were typed", async () => {
  const { phone } = await signedInPhone();
  const page = await openTypingPage("en-US:qwerty", phone);
  for (const [keys, word] of [
    ["Seeyou", "See you"],
    ["SEEYOU", "SEE YOU"],
  ] as const) {
    await page.type(keys);
    await expect.poll(page.words).toEqual([word]);
    await page.type("␣");
  }
});

test("Return writes what is shown, also where the engine would write its keys", async () => {
  const phone = phoneWithEngine(async (operation, answer) => {
    const result = (await answer()) as { data?: { commit: string } };
    if (operation === "processReturn" && result.data) result.data.commit = "64426";
    return result;
  });
  const page = await openTypingPage("zh-CN:pinyin_9key", phone);
  await page.type("64426⏎");
  expect(page.field.text).toBe("nihao");
  expect(page.state().isComposing).toBe(false);
});

test.each([
  // A word stays what it is for: keys before the tap follow it, unless the word fits them too.
  ["zh-CN:pinyin_full", "zai", "在", "j", "在j"],
  ["en-US:qwerty", "he", "here", "t", "here t"],
  ["en-US:qwerty", "th", "that", "a", "that "],
  ["en-US:qwerty", "hel", "help", "⌫", "help "],
  ["en-US:qwerty", "he", "here", "␣", "he "],
  ["zh-CN:pinyin_9key", "64", "mi", "2", "mi a"],
])("%s: %s, and %s is tapped while %s is on its way", async (id, keys, word, late, text) => {
  const page = await openTypingPage(id);
  await page.type(keys);
  const { candidates, input } = page.state();
  const shown = candidates.find((each) => each.text === word);
  const typed = page.type(late);
  // And once more, before anything else has come to its place.
  for (const _ of [1, 2]) await (shown ? page.choose(shown, input) : page.choose(word));
  await typed;
  expect(page.field.text).toBe(text);
});

test("Korean asks with its keys, and a word takes the place of all syllables", async () => {
  const { phone } = await signedInPhone();
  const page = await openTypingPage("ko-KR:dubeolsik", phone);
  await page.type("dkssud");
  await expect.poll(page.words).toContain("안녕하세요");
  await page.type("[안녕하세요]");
  expect(page.field.text).toBe("안녕하세요");
});

test("what may follow a word is forgotten once something else is written", async () => {
  const { phone } = await signedInPhone();
  const page = await openTypingPage("zh-CN:pinyin_full", phone);
  await page.type("nihao");
  await expect.poll(() => page.state().candidates[0]?.followUps).toEqual(["吗", "，"]);
  await page.type("␣");
  expect(page.words()).toEqual(["吗", "，"]);
  await page.type("⌫");
  expect(page.words()).toEqual([]);
  await page.type("好。␣nihao␣");
  expect(page.field.text).toBe("你好。 你好");
  page.phone.hostWrites(page.field.text, 0);
  await expect.poll(page.words).toEqual([]);
});

test.each([
  ["en-US:qwerty", "well␣he", 0, "hel[help]", "help well he"],
  // Where they tap, the same word stands.
  ["ko-KR:dubeolsik", "dkssud␣dkssud", 2, "g", "안녕ㅎ 안녕"],
])("%s: a word ends where a person taps elsewhere, and stays as it stands", async (...row) => {
  const [id, before, caret, after, text] = row;
  const page = await openTypingPage(id);
  await page.type(before);
  page.phone.hostWrites(page.field.text, caret);
  await expect.poll(() => page.state().isComposing).toBe(false);
  await page.type(after);
  expect(page.field.text).toBe(text);
});

test("a word ends where a person selects what follows it", async () => {
  const page = await openTypingPage("ko-KR:dubeolsik");
  page.phone.hostWrites(" there", 0);
  await page.type("dkssud");
  page.phone.hostWrites(page.field.text, 2, 8);
  await expect.poll(() => page.state().isComposing).toBe(false);
  await page.type("⌫");
  expect(page.field.text).toBe("안녕");
});

test.each([
  ["….ni", 4, "….ni hao"],
  [".ni…", 3, ".ni hao…"],
])(
  "a word is written on where it stands when the app makes %s of .ni",
  async (now, caret, text) => {
    const page = await openTypingPage("zh-CN:pinyin_full");
    await page.type(".ni");
    page.phone.hostWrites(now, caret);
    // The keyboard hears of it in a later task, and before the next touch.
    await new Promise((resolve) => setImmediate(resolve));
    await page.type("hao");
    expect(page.field.text).toBe(text);
  },
);

test.each([
  ["zh-CN:pinyin_full", "women␣nihao␣", "我们你好"],
  ["ja-JP:kana_12key_flick", "にほんごです␣", "日本語で"],
  // Without a mark the letters themselves are the text.
  ["en-US:qwerty", "hello⌫", "hel"],
  ["en-US:qwerty", "I␣hell[he'll]", "I he"],
])("%s: into a field for four characters %s writes %s", async (id, keys, text) => {
  const page = await openTypingPage(id);
  const field = new ShortText();
  page.phone.focusField(field);
  for (const key of keys.match(/\[.+\]|./gu) ?? []) {
    await new Promise((resolve) => setImmediate(resolve));
    await page.type(key);
  }
  expect(field.text).toBe(text);
});

class ShortText extends FakeTextField {
  override replace(start: number, end: number, text: string): void {
    super.replace(start, end, text.slice(0, 4 - this.text.length + end - start));
  }
}

test("another field starts with nothing composed, and a password is never composed", async () => {
  const { phone, server } = await signedInPhone();
  const page = await openTypingPage("zh-CN:pinyin_full", phone);
  await page.type("niha");
  const password = await page.openField(7);
  await page.type("nihao");
  expect(page.state().isComposing).toBe(false);
  const next = await page.openField();
  await page.type("women␣");
  expect([page.field.text, password.text, next.text]).toEqual(["ni ha", "nihao", "我们"]);
  expect(server.control.log().filter(({ path }) => path === "/keyboard/suggest")).toEqual([]);
});

test("pages of candidates come one at a time, and only for what is still composed", async () => {
  let typed: Promise<unknown> | undefined;
  const phone = phoneWithEngine(async (operation, answer) => {
    const result = await answer();
    if (operation === "getCandidates") await typed;
    return result;
  });
  const page = await openTypingPage("zh-CN:pinyin_full", phone);
  await page.type("shi");
  const load = () => page.engine.getNextCandidates();
  expect(await Promise.all([load(), load()])).toEqual([true, true]);
  expect(page.words()).toHaveLength(32);
  expect(new Set(page.state().candidates.map(({ index }) => index)).size).toBe(32);
  typed = page.type("⌫");
  expect(await load()).toBe(false);
  expect(page.words()).toHaveLength(16);
});

test("a list that sees its end as soon as a page shows gets the next one", async () => {
  const page = await openTypingPage("zh-CN:pinyin_full");
  await page.type("shi");
  let next: Promise<boolean> | undefined;
  const stop = page.subscribe(() => {
    stop();
    next = page.engine.getNextCandidates();
  });
  await page.engine.getNextCandidates();
  expect(await next).toBe(true);
  expect(page.words()).toHaveLength(48);
});

test("the engine is started once, also when pages change while it starts", async () => {
  let starts = 0;
  const phone = phoneWithEngine(async (operation, answer) => {
    if (operation === "initialize") starts++;
    return answer();
  });
  const page = await openTypingPage("de-DE:qwertz", phone);
  await Promise.all([page.show("zh-CN:pinyin_full"), page.show("ko-KR:dubeolsik")]);
  await page.type("gks");
  expect([page.field.text, starts]).toEqual(["한", 1]);
});

test("an engine may leave out places and what it has nothing to say of", async () => {
  const phone = phoneWithEngine(async (operation, answer) => {
    const result = (await answer()) as NativeResult<InputMethodEngineResult>;
    if (!/^process|^select/.test(operation) || !result.data) return result;
    const { composition, candidates, ...others } = result.data;
    const isSaid = ([, value]: unknown[]) => value !== "" && value !== 0;
    const data = {
      ...Object.fromEntries(
        Object.entries(others).map((each) => (isSaid(each) ? each : [each[0], null])),
      ),
      composition: composition.preedit,
      candidates: candidates.map(({ text, comment }) => ({ text, comment })),
    };
    return { ...result, data };
  });
  const page = await openTypingPage("zh-CN:pinyin_full", phone);
  await page.type("n⌫nihaoma[你]");
  expect(page.field.text).toBe("你hao ma");
  expect(page.state()).toMatchObject({ composerSplits: "", highlightedIndex: 0, pageNo: 0 });
  await page.type("␣");
  expect([page.field.text, page.state().isComposing]).toEqual(["你好吗", false]);
});

test("letters are written directly until the engine has started", async () => {
  let start = () => {};
  const isStarted = new Promise<void>((resolve) => {
    start = resolve;
  });
  const phone = phoneWithEngine(async (_, answer) => {
    await isStarted;
    return answer();
  });
  const page = await openTypingPage("de-DE:qwertz", phone);
  const isReady = page.show("zh-CN:pinyin_full");
  await page.type("ni ");
  expect(page.field.text).toBe("ni ");
  start();
  expect(await isReady).toBe(true);
  await page.type("hao␣");
  expect(page.field.text).toBe("ni 好");
});

test("no letter is lost with an engine that fails, nor without one", async () => {
  let isBroken = true;
  const failure = { code: 1, message: "There is no engine.", data: {} };
  const phone = phoneWithEngine(async (_, answer) => (isBroken ? failure : answer()));
  const page = await openTypingPage("en-US:qwerty", phone);
  await page.type("so␣");
  isBroken = false;
  expect(await page.show("en-US:qwerty")).toBe(true);
  await page.type("goo");
  isBroken = true;
  await page.type("d␣day⌫⏎");
  expect(page.field.text).toBe("so good da\n");
  isBroken = false;
  expect(await page.show("en-US:qwerty")).toBe(true);
  await page.type("is");
  isBroken = true;
  await page.type("␣it");
  expect(page.field.text).toBe("so good da\nis it");
});

test("a dictated text stands behind the word in the making, not in its place", async () => {
  const page = await openTypingPage("zh-CN:pinyin_full");
  const typed = page.type("niha");
  await page.dictate("See you.");
  await typed;
  await page.type("hao␣");
  expect(page.field.text).toMatch(/^ni ha ?See you\.好$/);
});
