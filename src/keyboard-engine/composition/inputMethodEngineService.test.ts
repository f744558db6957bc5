import { expect, test } from "vitest";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { openSignedInPhone } from "../../../phone/testing/openSignedInPhone";
import type { NativeResult } from "../../foundation/native/NativeResult";
import type { InputMethodEngineResult } from "./EngineSession";
import { createPhoneWithEngine } from "./testing/createPhoneWithEngine";
import { openTypingPage } from "./testing/openTypingPage";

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
])(
  "%s: typing %s results in the text %j ([…] = tapped suggestion)",
  async (id, keys, text, words) => {
    const page = await openTypingPage(id);
    await page.typeKeys(keys);
    expect(page.field.text).toBe(text);
    expect(page.getCandidateTexts().slice(0, words.split(" ").length).join(" ")).toMatch(words);
    expect(page.getState().isComposing).toBe(words !== "" || /\[你\]$|⌫⌫$/.test(keys));
  },
);

test("suggests the next word after the user has selected a server suggestion", async () => {
  const { phone } = await openSignedInPhone();
  const page = await openTypingPage("en-US:qwerty", phone);
  await page.typeKeys("and seeyou");
  await expect.poll(page.getCandidateTexts).toContain("see you");
  await page.typeKeys("[see you]");
  expect(page.getCandidateTexts()).toEqual(["soon", "tomorrow"]);
  await page.typeKeys("tom");
  await expect
    .poll(() => page.getState().candidates)
    .toContainEqual(
      expect.objectContaining({
        text: "tomorrow",
        source: "server",
        followUps: ["morning", "evening"],
      }),
    );
  await page.typeKeys("[tomorrow]");
  expect(page.getCandidateTexts()).toEqual(["morning", "evening"]);
  await page.typeKeys("[morning]");
  expect(page.field.text).toBe("and see you tomorrow morning ");
  expect(page.getCandidateTexts()).toEqual([]);
});

test("ignores server suggestions that arrive after the input has changed", async () => {
  const { phone, server } = await openSignedInPhone();
  const page = await openTypingPage("en-US:qwerty", phone);
  const displayedWords = new Set<string>();
  page.subscribe(() => {
    for (const word of page.getCandidateTexts()) displayedWords.add(word);
  });
  const path = "/keyboard/suggest";
  const getSuggestRequests = () =>
    server.control.getLog().filter((request) => request.path === path);
  server.control.addRule({ path, times: 1, delay: 200 });
  await page.typeKeys("seeyou");
  await expect.poll(() => server.control.peekRule(path)).toBeNull();
  await page.typeKeys("␣");
  await expect.poll(getSuggestRequests).toHaveLength(1);
  await page.typeKeys("hel");
  await expect.poll(getSuggestRequests).toHaveLength(2);
  expect(displayedWords).toContain("help");
  expect(displayedWords).not.toContain("see you");
});

test("capitalizes the server's suggestions to match the typed letters", async () => {
  const { phone } = await openSignedInPhone();
  const page = await openTypingPage("en-US:qwerty", phone);
  for (const [keys, word] of [
    ["Seeyou", "See you"],
    ["SEEYOU", "SEE YOU"],
  ] as const) {
    await page.typeKeys(keys);
    await expect.poll(page.getCandidateTexts).toEqual([word]);
    await page.typeKeys("␣");
  }
});

test("pressing Return on the 9-key pinyin keyboard commits the displayed pinyin, not the typed digits", async () => {
  const phone = createPhoneWithEngine(async (operation, callEngine) => {
    const result = (await callEngine()) as { data?: { commit: string } };
    if (operation === "processReturn" && result.data) result.data.commit = "64426";
    return result;
  });
  const page = await openTypingPage("zh-CN:pinyin_9key", phone);
  await page.typeKeys("64426⏎");
  expect(page.field.text).toBe("nihao");
  expect(page.getState().isComposing).toBe(false);
});

test.each([
  // The later key is inserted after the tapped word. But if the word also matches the input
  // including that key, such as "that" for "tha", the key is already a part of the word.
  ["zh-CN:pinyin_full", "zai", "在", "j", "在j"],
  ["en-US:qwerty", "he", "here", "t", "here t"],
  ["en-US:qwerty", "th", "that", "a", "that "],
  ["en-US:qwerty", "hel", "help", "⌫", "help "],
  ["en-US:qwerty", "he", "here", "␣", "he "],
  ["zh-CN:pinyin_9key", "64", "mi", "2", "mi a"],
])(
  "%s: typing %s, then tapping the suggestion %s while the key %s is still being processed, results in %j",
  async (id, keys, word, laterKey, text) => {
    const page = await openTypingPage(id);
    await page.typeKeys(keys);
    const { candidates, input } = page.getState();
    const candidate = candidates.find((item) => item.text === word);
    const typing = page.typeKeys(laterKey);
    // Tap twice: the second tap of a double tap arrives before the candidate list has changed.
    for (const _ of [1, 2]) await (candidate ? page.tapItem(candidate, input) : page.tapItem(word));
    await typing;
    expect(page.field.text).toBe(text);
  },
);

test("selecting a server suggestion replaces all composed Korean syllables", async () => {
  const { phone } = await openSignedInPhone();
  const page = await openTypingPage("ko-KR:dubeolsik", phone);
  await page.typeKeys("dkssud");
  await expect.poll(page.getCandidateTexts).toContain("안녕하세요");
  await page.typeKeys("[안녕하세요]");
  expect(page.field.text).toBe("안녕하세요");
});

test("hides next-word suggestions as soon as the text changes", async () => {
  const { phone } = await openSignedInPhone();
  const page = await openTypingPage("zh-CN:pinyin_full", phone);
  await page.typeKeys("nihao");
  await expect.poll(() => page.getState().candidates[0]?.followUps).toEqual(["吗", "，"]);
  await page.typeKeys("␣");
  expect(page.getCandidateTexts()).toEqual(["吗", "，"]);
  await page.typeKeys("⌫");
  expect(page.getCandidateTexts()).toEqual([]);
  await page.typeKeys("好。␣nihao␣");
  expect(page.field.text).toBe("你好。 你好");
  page.phone.changeHostText(page.field.text, 0);
  await expect.poll(page.getCandidateTexts).toEqual([]);
});

test.each([
  ["en-US:qwerty", "well␣he", 0, "hel[help]", "help well he"],
  // The user taps after another occurrence of the same word.
  ["ko-KR:dubeolsik", "dkssud␣dkssud", 2, "g", "안녕ㅎ 안녕"],
])(
  "%s: commits the composing text unchanged when the user taps elsewhere in the field",
  async (...row) => {
    const [id, firstKeys, caret, laterKeys, text] = row;
    const page = await openTypingPage(id);
    await page.typeKeys(firstKeys);
    page.phone.changeHostText(page.field.text, caret);
    await expect.poll(() => page.getState().isComposing).toBe(false);
    await page.typeKeys(laterKeys);
    expect(page.field.text).toBe(text);
  },
);

test("commits the composing text when the user selects other text in the field", async () => {
  const page = await openTypingPage("ko-KR:dubeolsik");
  page.phone.changeHostText(" there", 0);
  await page.typeKeys("dkssud");
  page.phone.changeHostText(page.field.text, 2, 8);
  await expect.poll(() => page.getState().isComposing).toBe(false);
  await page.typeKeys("⌫");
  expect(page.field.text).toBe("안녕");
});

test.each([
  ["….ni", 4, "….ni hao"],
  [".ni…", 3, ".ni hao…"],
])(
  'keeps composing "ni" when the host app inserts other text into the field (".ni" becomes "%s")',
  async (hostText, caret, text) => {
    const page = await openTypingPage("zh-CN:pinyin_full");
    await page.typeKeys(".ni");
    page.phone.changeHostText(hostText, caret);
    // Let the host app's event reach the keyboard first. On a real device, it arrives before the
    // next touch.
    await new Promise((resolve) => setImmediate(resolve));
    await page.typeKeys("hao");
    expect(page.field.text).toBe(text);
  },
);

test.each([
  ["zh-CN:pinyin_full", "women␣nihao␣", "我们你好"],
  ["ja-JP:kana_12key_flick", "にほんごです␣", "日本語で"],
  // On English pages, letters are inserted as ordinary text, not as composing text.
  ["en-US:qwerty", "hello⌫", "hel"],
  ["en-US:qwerty", "I␣hell[he'll]", "I he"],
])(
  "%s: typing %s into a field that is limited to four characters results in %s",
  async (id, keys, text) => {
    const page = await openTypingPage(id);
    const field = new ShortTextField();
    page.phone.focusField(field);
    for (const key of keys.match(/\[.+\]|./gu) ?? []) {
      await new Promise((resolve) => setImmediate(resolve));
      await page.typeKeys(key);
    }
    expect(field.text).toBe(text);
  },
);

class ShortTextField extends FakeTextField {
  override replace(start: number, end: number, text: string): void {
    super.replace(start, end, text.slice(0, 4 - this.text.length + end - start));
  }
}

test("stops composing when another field gets focus", async () => {
  const { phone, server } = await openSignedInPhone();
  const page = await openTypingPage("zh-CN:pinyin_full", phone);
  await page.typeKeys("niha");
  const passwordField = await page.focusNewField(7);
  await page.typeKeys("nihao");
  expect(page.getState().isComposing).toBe(false);
  const nextField = await page.focusNewField();
  await page.typeKeys("women␣");
  expect([page.field.text, passwordField.text, nextField.text]).toEqual(["ni ha", "nihao", "我们"]);
  expect(server.control.getLog().filter(({ path }) => path === "/keyboard/suggest")).toEqual([]);
});

test("discards a page of candidates that arrives after the input has changed", async () => {
  let typing: Promise<unknown> | undefined;
  const phone = createPhoneWithEngine(async (operation, callEngine) => {
    const result = await callEngine();
    if (operation === "getCandidates") await typing;
    return result;
  });
  const page = await openTypingPage("zh-CN:pinyin_full", phone);
  await page.typeKeys("shi");
  const loadNextPage = () => page.engine.getNextCandidates();
  expect(await Promise.all([loadNextPage(), loadNextPage()])).toEqual([true, true]);
  expect(page.getCandidateTexts()).toHaveLength(32);
  expect(new Set(page.getState().candidates.map(({ index }) => index)).size).toBe(32);
  typing = page.typeKeys("⌫");
  expect(await loadNextPage()).toBe(false);
  expect(page.getCandidateTexts()).toHaveLength(16);
});

test("the next page of candidates can be requested as soon as the previous page has been loaded", async () => {
  const page = await openTypingPage("zh-CN:pinyin_full");
  await page.typeKeys("shi");
  let nextPage: Promise<boolean> | undefined;
  const unsubscribe = page.subscribe(() => {
    unsubscribe();
    nextPage = page.engine.getNextCandidates();
  });
  await page.engine.getNextCandidates();
  expect(await nextPage).toBe(true);
  expect(page.getCandidateTexts()).toHaveLength(48);
});

test("starts the input method engine only once if the user switches keyboard pages during its startup", async () => {
  let startCount = 0;
  const phone = createPhoneWithEngine(async (operation, callEngine) => {
    if (operation === "initialize") startCount++;
    return callEngine();
  });
  const page = await openTypingPage("de-DE:qwertz", phone);
  await Promise.all([page.switchPage("zh-CN:pinyin_full"), page.switchPage("ko-KR:dubeolsik")]);
  await page.typeKeys("gks");
  expect([page.field.text, startCount]).toEqual(["한", 1]);
});

test("composes words even if the native engine's results contain null values", async () => {
  const phone = createPhoneWithEngine(async (operation, callEngine) => {
    const result = (await callEngine()) as NativeResult<InputMethodEngineResult>;
    if (!/^process|^select/.test(operation) || !result.data) return result;
    const { composition, candidates, ...others } = result.data;
    const hasValue = ([, value]: unknown[]) => value !== "" && value !== 0;
    const data = {
      ...Object.fromEntries(
        Object.entries(others).map((field) => (hasValue(field) ? field : [field[0], null])),
      ),
      composition: composition.preedit,
      candidates: candidates.map(({ text, comment }) => ({ text, comment })),
    };
    return { ...result, data };
  });
  const page = await openTypingPage("zh-CN:pinyin_full", phone);
  await page.typeKeys("n⌫nihaoma[你]");
  expect(page.field.text).toBe("你hao ma");
  expect(page.getState()).toMatchObject({ composerSplits: "", highlightedIndex: 0, pageNo: 0 });
  await page.typeKeys("␣");
  expect([page.field.text, page.getState().isComposing]).toEqual(["你好吗", false]);
});

test("inserts typed letters without composing them until the input method engine has started", async () => {
  let startEngine = () => {};
  const engineStarted = new Promise<void>((resolve) => {
    startEngine = resolve;
  });
  const phone = createPhoneWithEngine(async (_, callEngine) => {
    await engineStarted;
    return callEngine();
  });
  const page = await openTypingPage("de-DE:qwertz", phone);
  const opening = page.switchPage("zh-CN:pinyin_full");
  await page.typeKeys("ni ");
  expect(page.field.text).toBe("ni ");
  startEngine();
  expect(await opening).toBe(true);
  await page.typeKeys("hao␣");
  expect(page.field.text).toBe("ni 好");
});

test("no typed letters are lost if the input method engine fails or can't be started", async () => {
  let isEngineBroken = true;
  const failure = { code: 1, message: "There is no engine.", data: {} };
  const phone = createPhoneWithEngine(async (_, callEngine) =>
    isEngineBroken ? failure : callEngine(),
  );
  const page = await openTypingPage("en-US:qwerty", phone);
  await page.typeKeys("so␣");
  isEngineBroken = false;
  expect(await page.switchPage("en-US:qwerty")).toBe(true);
  await page.typeKeys("goo");
  isEngineBroken = true;
  await page.typeKeys("d␣day⌫⏎");
  expect(page.field.text).toBe("so good da\n");
  isEngineBroken = false;
  expect(await page.switchPage("en-US:qwerty")).toBe(true);
  await page.typeKeys("is");
  isEngineBroken = true;
  await page.typeKeys("␣it");
  expect(page.field.text).toBe("so good da\nis it");
});

test("inserts a dictated transcript after the composing text instead of replacing it", async () => {
  const page = await openTypingPage("zh-CN:pinyin_full");
  const typing = page.typeKeys("niha");
  await page.dictate("See you.");
  await typing;
  await page.typeKeys("hao␣");
  expect(page.field.text).toMatch(/^ni ha ?See you\.好$/);
});
