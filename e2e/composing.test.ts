import { setTimeout } from "node:timers/promises";
import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter, getStableCenter, type PhoneInBrowser, type Point } from "./PhoneInBrowser";

/** Finds the button for a candidate or syllable. */
const findCandidate = (phone: PhoneInBrowser, name: string) =>
  phone.keyboard.getByRole("button", { name, exact: true }).first();

/**
 * Taps a space-separated list of keys. A name in brackets, such as "[you]", is a candidate or
 * syllable.
 */
async function typeKeys(phone: PhoneInBrowser, keys: string): Promise<void> {
  for (const key of keys.split(" ")) {
    const candidate = /^\[(.+)\]$/.exec(key)?.[1];
    if (candidate) {
      await findCandidate(phone, candidate).waitFor();
      // Pause first. A tap right after new candidates have arrived selects the candidate that was
      // at the same position before.
      await setTimeout(300);
      await phone.tap(await getCenter(findCandidate(phone, candidate)));
      // Wait for the list to update. Otherwise, the next tap could hit an old candidate.
      await findCandidate(phone, candidate).waitFor({ state: "hidden" });
    } else await phone.tap(await phone.getKeyCenter(key));
  }
}

it("typing on the English, Chinese, Japanese and Korean layouts produces the expected words", async () => {
  const phone = await openPhone();
  for (const [id, keys, text] of [
    ["en-US:qwerty", "S e e Space y o [you] t o m o Space", "See you tomo "],
    // 明天见 and the exclamation mark after it are suggestions from the server.
    ["zh-CN:pinyin_full", "w o m e n Space m i n g t i a n [明天见] [！]", "我们明天见！"],
    ["zh-TW:pinyin_full", "w o m e n Space x i e x i e Space", "我們謝謝"],
    ["zh-CN:pinyin_9key", "PQRS 重输 MNO GHI GHI ABC MNO [mi] [米高] 换行", "米高\n"],
    ["ja-JP:kana_12key_flick", "あ さ か ら Space", "朝から"],
    ["ko-KR:dubeolsik", "ㅎ ㅏ ㄴ ㄱ ㅡ ㄹ Space ㅇ ㅏ ㄴ", "한글 안"],
  ] as const) {
    await phone.openInputMethods(id);
    await typeKeys(phone, keys);
    await expect.poll(() => phone.getNoteText()).toBe(text);
  }
});

it("selects the pressed candidate even if the candidate list updates before the finger is lifted", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("zh-CN:pinyin_9key");
  // Delay the server's candidate until the user is pressing another one. It is inserted before the
  // pressed one.
  phone.server.control.addRule({ path: "/keyboard/suggest", times: 0, delay: 2000 });
  await typeKeys(phone, "MNO GHI GHI ABC MNO");
  await phone.touchDown(await getCenter(findCandidate(phone, "你敢")));
  await findCandidate(phone, "你好吗").waitFor();
  await phone.touchUp();
  await expect.poll(() => phone.getNoteText()).toBe("你敢");
  // After the commit, punctuation marks replace the syllables.
  await phone.tap(await getStableCenter(findCandidate(phone, "，")));
  await expect.poll(() => phone.getNoteText()).toBe("你敢，");
});

it("a tap right after a candidate list update selects the candidate that was there before the update", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("zh-CN:pinyin_full");
  phone.server.control.addRule({ path: "/keyboard/suggest", times: 0, delay: 5000 });
  // Stop the keyboard's clock, so that the next tap counts as immediate even if the test is slow.
  await phone.keyboard.locator("body").evaluate(() => {
    const frozenTime = performance.now();
    performance.now = () => frozenTime;
  });
  const tapAfterArrival = async (target: Locator, arrivingWord: Locator) => {
    const point = await getStableCenter(target);
    await arrivingWord.waitFor();
    await phone.tap(point);
  };
  await typeKeys(phone, "n i h a o");
  await tapAfterArrival(findCandidate(phone, "逆号"), findCandidate(phone, "你好吗"));
  await expect.poll(() => phone.getNoteText()).toBe("逆号");

  await typeKeys(phone, "x i e x i e More");
  const panel = phone.keyboard.getByTestId("candidate-panel");
  await tapAfterArrival(
    panel.getByText("歇歇", { exact: true }),
    panel.getByText("谢谢你", { exact: true }),
  );
  await expect.poll(() => phone.getNoteText()).toBe("逆号歇歇");

  // A screen reader clicks the element whose word it has read aloud. This must select that word,
  // even if the element displays another one by now.
  await typeKeys(phone, "z a o s h a n g");
  const wordHandle = await findCandidate(phone, "早晌").elementHandle();
  await findCandidate(phone, "早上好").waitFor();
  await wordHandle?.evaluate((element) => (element as HTMLElement).click());
  await expect.poll(() => phone.getNoteText()).toBe("逆号歇歇早晌");

  // The server's candidates for "nihao" are cached by now, so they appear together with the
  // engine's.
  await typeKeys(phone, "n i h a o [你好吗]");
  await expect.poll(() => phone.getNoteText()).toBe("逆号歇歇早晌你好吗");
});

it("starts a new word after the host app has cleared its text field without notifying the keyboard", async () => {
  const phone = await openPhone({ reportDelay: 60 });
  await phone.openInputMethods("ko-KR:dubeolsik");
  for (let round = 0; round < 5; round++) {
    await typeKeys(phone, "ㅇ ㅏ ㄴ");
    await expect.poll(() => phone.getNoteText()).toBe("안");
    await setTimeout(300);
    await phone.page.locator(".notes textarea").evaluate((note: HTMLTextAreaElement) => {
      note.value = "";
    });
  }
});

it("double-tapping a candidate doesn't press the key or logo that appears under the finger after the first tap", async () => {
  const phone = await openPhone();
  /**
   * Double-taps the point as on a busy device: the taps are 200 ms apart according to their
   * timestamps, but the second one arrives only after the screen has changed.
   */
  const tapBeforeAndAfterChange = async (point: Point, waitForChange: () => Promise<void>) => {
    const tapTime = Date.now() / 1000;
    await phone.tapAtTime(point, tapTime);
    await waitForChange();
    await phone.tapAtTime(point, tapTime + 0.2);
  };
  await phone.openInputMethods("ko-KR:dubeolsik");
  await typeKeys(phone, "ㅎ ㅏ ㄴ");
  const word = findCandidate(phone, "한");
  await tapBeforeAndAfterChange(await getCenter(word), () => word.waitFor({ state: "hidden" }));
  // The candidate covered the logo. The second tap must not press the logo, which opens the main
  // app.
  await typeKeys(phone, "ㄱ");
  await expect.poll(() => phone.getNoteText()).toBe("한ㄱ");

  await phone.openInputMethods("zh-CN:pinyin_full");
  await typeKeys(phone, "n i h a o");
  await findCandidate(phone, "你好吗").waitFor();
  await tapBeforeAndAfterChange(await getCenter(findCandidate(phone, "你好")), () =>
    findCandidate(phone, "吗").waitFor(),
  );
  await typeKeys(phone, "s h i");
  await phone.tap(await phone.getKeyCenter("More"));
  const panel = phone.keyboard.getByTestId("candidate-panel");
  const wordCenter = await getStableCenter(panel.getByRole("button", { name: "市", exact: true }));
  // The candidate covered a letter key. The second tap must not press that key.
  await tapBeforeAndAfterChange(wordCenter, () => panel.waitFor({ state: "hidden" }));
  await typeKeys(phone, "m a Space");
  await expect.poll(() => phone.getNoteText()).toBe("你好吗市吗");
  expect(phone.errors).toEqual([]);
});

it("ignores taps on the logo right after it has replaced the candidate list", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("ko-KR:dubeolsik");
  const logoCenter = await phone.getKeyCenter("Talvoran");
  const voicePageTab = phone.keyboard.getByTestId("page-0");
  const voicePageTabCenter = await getCenter(voicePageTab);
  await typeKeys(phone, "ㅎ ㅏ ㄴ");
  const word = findCandidate(phone, "한");
  await word.waitFor();
  const tapTime = Date.now() / 1000;
  await phone.tapAtTime(await phone.getKeyCenter("Space"), tapTime);
  await word.waitFor({ state: "hidden" });
  // The logo has just replaced the candidates. The keyboard ignores this tap, because the user may
  // have aimed at a candidate.
  await phone.tapAtTime(logoCenter, tapTime + 0.5);
  await phone.tapAtTime(voicePageTabCenter, tapTime + 0.6);
  await expect
    .poll(() => voicePageTab.getAttribute("aria-selected", { timeout: 1000 }))
    .toBe("true");
});

it("registers both touches when two thumbs press a candidate and a letter key at the same time", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("zh-CN:pinyin_full");
  const pressBoth = async (first: Point, second: Point) => {
    await phone.touchDown(first);
    await phone.touchDown(second, 1);
    await phone.touchUp();
    await phone.touchUp(1);
  };
  await typeKeys(phone, "n i");
  await pressBoth(await phone.getKeyCenter("h"), await getStableCenter(findCandidate(phone, "你")));
  await typeKeys(phone, "a o");
  await pressBoth(await getStableCenter(findCandidate(phone, "好")), await phone.getKeyCenter("m"));
  await typeKeys(phone, "a Space");
  await expect.poll(() => phone.getNoteText()).toBe("你好吗");
});

it("screen reader users can select a candidate after scrolling the candidate list", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("zh-CN:pinyin_full");
  await typeKeys(phone, "s h i");
  const buttons = phone.keyboard.getByRole("button");
  const initialCount = await buttons.count();
  const { x, y } = await getStableCenter(findCandidate(phone, "是"));
  for (const _ of [1, 2, 3]) await phone.drag({ x: x + 250, y }, { x: -250, y: 0 });
  // Scrolling has loaded more candidates. Further typing must replace them and scroll back to the
  // start.
  await expect.poll(() => buttons.count()).toBeGreaterThan(initialCount);
  await typeKeys(phone, "j i e");
  await getStableCenter(findCandidate(phone, "世界"));
  await findCandidate(phone, "世界").evaluate((word: HTMLElement) => word.click());
  await expect.poll(() => phone.getNoteText()).toBe("世界");
});

it("truncates long candidates at the start of the word instead of the end", async () => {
  const phone = await openPhone({ screen: { width: 320, height: 640, scale: 2 } });
  await phone.openInputMethods("en-US:qwerty");
  const longWord = "Internationalizationinternationalization";
  await typeKeys(phone, [...longWord].join(" "));
  const firstVisibleOffset = await phone.keyboard.getByText(longWord).evaluate((element) => {
    const buttonBounds = element.closest("[role=button]")?.getBoundingClientRect() as DOMRect;
    const { left, top, height } = buttonBounds;
    return document.caretRangeFromPoint(left + 40, top + height / 2)?.startOffset;
  });
  expect(firstVisibleOffset).toBeGreaterThan(10);

  await phone.openInputMethods("ja-JP:kana_12key_flick");
  await typeKeys(phone, [..."あかさたなはまやらわあかさたなはまやらわあかさた"].join(" "));
  await phone.tap(await phone.getKeyCenter("More"));
  const panel = phone.keyboard.getByTestId("candidate-panel");
  const wordBounds = await panel.getByRole("button").first().boundingBox();
  const panelBounds = await panel.boundingBox();
  expect(wordBounds?.width).toBeLessThan(panelBounds?.width ?? 0);
});

it("the candidate, syllable and symbol lists scroll back to the start when their content changes", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("zh-CN:pinyin_full");
  await typeKeys(phone, "n");
  const firstCandidate = findCandidate(phone, "你");
  const { x, y } = await getStableCenter(firstCandidate);
  // Scroll only a little, so that the first candidate remains visible.
  await phone.touchDown({ x: x + 250, y });
  for (const distance of [10, 20, 35]) await phone.touchMove({ x: x + 250 - distance, y });
  // Pause before lifting the finger. Otherwise, the list would keep scrolling.
  await setTimeout(100);
  await phone.touchUp();
  await expect.poll(async () => (await getStableCenter(firstCandidate)).x).toBeLessThan(x);
  // The next letter doesn't change the first candidate, but the list must still scroll back to the
  // start.
  await typeKeys(phone, "i");
  await expect.poll(async () => (await getCenter(firstCandidate)).x).toBe(x);

  await phone.openInputMethods("zh-CN:pinyin_9key");
  const commaCenter = await getStableCenter(findCandidate(phone, "，"));
  await typeKeys(phone, "MNO GHI");
  await phone.drag(await getStableCenter(findCandidate(phone, "n")), { x: 0, y: -60 });
  await typeKeys(phone, "Space");
  expect(await getStableCenter(findCandidate(phone, "，"))).toEqual(commaCenter);
});

it("the expanded candidate list loads more candidates on scroll", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("zh-CN:pinyin_full");
  await typeKeys(phone, "s h i");
  await phone.tap(await phone.getKeyCenter("More"));
  const panel = phone.keyboard.getByTestId("candidate-panel");
  await panel.waitFor();
  expect(await phone.keyboard.getByLabel("q", { exact: true }).count()).toBe(0);
  const panelCenter = await getCenter(panel);
  const findWord = (name: string) => panel.getByRole("button", { name, exact: true });
  const rareWord = findWord("轼");
  for (let swipeCount = 0; swipeCount < 30 && (await rareWord.count()) === 0; swipeCount++) {
    await phone.touchDown({ ...panelCenter, y: panelCenter.y + 60 });
    for (const distance of [20, -20, -60])
      await phone.touchMove({ ...panelCenter, y: panelCenter.y + distance });
    // Pause before lifting the finger. Otherwise, the list would keep scrolling.
    await setTimeout(100);
    await phone.touchUp();
  }
  await rareWord.scrollIntoViewIfNeeded();
  await phone.tap(await getStableCenter(rareWord));
  await expect.poll(() => phone.getNoteText()).toBe("轼");
  // The keys must also reappear if the selected word replaces only a part of the composing text.
  await typeKeys(phone, "n i h a o More");
  await phone.tap(await getStableCenter(findWord("你")));
  await phone.getKeyCenter("q");
});

it("switching to a password field commits the composing text and turns off candidates", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("zh-CN:pinyin_full");
  const field = await phone.openMainAppTextField();
  // The main app has no password field, so the test adds one.
  await field.evaluate((field) => {
    const password = document.createElement("input");
    password.type = "password";
    password.style.cssText = "position:fixed;top:60px;left:100px;width:100px;height:40px;z-index:9";
    field.ownerDocument.body.append(password);
  });
  const password = phone.mainApp.locator("input[type=password]");
  await field.tap();
  await phone.waitForAnimations(".keyboard");
  await phone.switchKeyboardPage(1);
  await typeKeys(phone, "n i");
  await password.tap();
  await typeKeys(phone, "h a o");
  expect(await field.inputValue()).toBe("ni");
  await expect.poll(() => password.inputValue()).toBe("hao");
  expect(await phone.keyboard.getByLabel("More").count()).toBe(0);
});
