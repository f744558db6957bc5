import { setTimeout } from "node:timers/promises";
import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import { getCenter, getStableCenter, type PhoneInBrowser, type Point } from "./PhoneInBrowser";
import { openPhone } from "./phone";

/** What the keyboard offers: a word, a syllable. */
const offered = (phone: PhoneInBrowser, name: string) =>
  phone.keyboard.getByRole("button", { name, exact: true }).first();

/** Taps the keys, divided by blanks; what is offered stands in brackets. */
async function type(phone: PhoneInBrowser, keys: string): Promise<void> {
  for (const key of keys.split(" ")) {
    const name = /^\[(.+)\]$/.exec(key)?.[1];
    if (name) {
      await offered(phone, name).waitFor();
      // A touch right after the server's words have arrived selects what was there before.
      await setTimeout(300);
      await phone.tap(await getCenter(offered(phone, name)));
      // Until then the words of before are still there, in other places.
      await offered(phone, name).waitFor({ state: "hidden" });
    } else await phone.tap(await phone.key(key));
  }
}

it("writes in each of the languages that are composed", async () => {
  const phone = await openPhone();
  for (const [id, keys, text] of [
    ["en-US:qwerty", "S e e Space y o [you] t o m o Space", "See you tomo "],
    // Only the server knows these, and what follows them.
    ["zh-CN:pinyin_full", "w o m e n Space m i n g t i a n [明天见] [！]", "我们明天见！"],
    ["zh-TW:pinyin_full", "w o m e n Space x i e x i e Space", "我們謝謝"],
    ["zh-CN:pinyin_9key", "PQRS 重输 MNO GHI GHI ABC MNO [mi] [米高] 换行", "米高\n"],
    ["ja-JP:kana_12key_flick", "あ さ か ら Space", "朝から"],
    ["ko-KR:dubeolsik", "ㅎ ㅏ ㄴ ㄱ ㅡ ㄹ Space ㅇ ㅏ ㄴ", "한글 안"],
  ] as const) {
    await phone.showKeyboard(id);
    await type(phone, keys);
    await expect.poll(() => phone.text()).toBe(text);
  }
});

it("writes the word that the finger came down on, whatever stands there when it leaves", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_9key");
  // The server knows another word, and it comes before the one that is pressed by then.
  phone.server.control.addRule({ path: "/keyboard/suggest", times: 0, delay: 2000 });
  await type(phone, "MNO GHI GHI ABC MNO");
  await phone.press(await getCenter(offered(phone, "你敢")));
  await offered(phone, "你好吗").waitFor();
  await phone.lift();
  await expect.poll(() => phone.text()).toBe("你敢");
  // The syllables have made way for signs.
  await phone.tap(await getStableCenter(offered(phone, "，")));
  await expect.poll(() => phone.text()).toBe("你敢，");
});

it("selects the word that was under the finger before the server's words arrived", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_full");
  phone.server.control.addRule({ path: "/keyboard/suggest", times: 0, delay: 5000 });
  // The time that the test needs for a tap doesn't count.
  await phone.keyboard.locator("body").evaluate(() => {
    const now = performance.now();
    performance.now = () => now;
  });
  const tap = async (word: Locator, arrival: Locator) => {
    const point = await getStableCenter(word);
    await arrival.waitFor();
    await phone.tap(point);
  };
  await type(phone, "n i h a o");
  await tap(offered(phone, "逆号"), offered(phone, "你好吗"));
  await expect.poll(() => phone.text()).toBe("逆号");

  await type(phone, "x i e x i e More");
  const panel = phone.keyboard.getByTestId("candidate-panel");
  await tap(panel.getByText("歇歇", { exact: true }), panel.getByText("谢谢你", { exact: true }));
  await expect.poll(() => phone.text()).toBe("逆号歇歇");

  // A screen reader presses the element on which it has read the word.
  await type(phone, "z a o s h a n g");
  const element = await offered(phone, "早晌").elementHandle();
  await offered(phone, "早上好").waitFor();
  await element?.evaluate((word) => (word as HTMLElement).click());
  await expect.poll(() => phone.text()).toBe("逆号歇歇早晌");

  // The server's words are cached by now, and displayed together with the engine's.
  await type(phone, "n i h a o [你好吗]");
  await expect.poll(() => phone.text()).toBe("逆号歇歇早晌你好吗");
});

it("begins another word when an app has taken the last one and says nothing of it", async () => {
  const phone = await openPhone({ reportDelay: 60 });
  await phone.showKeyboard("ko-KR:dubeolsik");
  for (let message = 0; message < 5; message++) {
    await type(phone, "ㅇ ㅏ ㄴ");
    await expect.poll(() => phone.text()).toBe("안");
    await setTimeout(300);
    await phone.page.locator(".notes textarea").evaluate((note: HTMLTextAreaElement) => {
      note.value = "";
    });
  }
});

it("takes a second quick tap for nothing where a word has gone, and for a word where one has come", async () => {
  const phone = await openPhone();
  /** Also a busy phone, which hears of the second tap late, knows that it was quick. */
  const tapTwice = async (place: Point, until: () => Promise<void>) => {
    const now = Date.now() / 1000;
    await phone.tapAt(place, now);
    await until();
    await phone.tapAt(place, now + 0.2);
  };
  await phone.showKeyboard("ko-KR:dubeolsik");
  await type(phone, "ㅎ ㅏ ㄴ");
  const word = offered(phone, "한");
  await tapTwice(await getCenter(word), () => word.waitFor({ state: "hidden" }));
  // Under the word lay the way to the main app.
  await type(phone, "ㄱ");
  await expect.poll(() => phone.text()).toBe("한ㄱ");

  await phone.showKeyboard("zh-CN:pinyin_full");
  await type(phone, "n i h a o");
  await offered(phone, "你好吗").waitFor();
  await tapTwice(await getCenter(offered(phone, "你好")), () => offered(phone, "吗").waitFor());
  await type(phone, "s h i");
  await phone.tap(await phone.key("More"));
  const panel = phone.keyboard.getByTestId("candidate-panel");
  const cell = await getStableCenter(panel.getByRole("button", { name: "市", exact: true }));
  // Under this one lay a letter.
  await tapTwice(cell, () => panel.waitFor({ state: "hidden" }));
  await type(phone, "m a Space");
  await expect.poll(() => phone.text()).toBe("你好吗市吗");
  expect(phone.errors).toEqual([]);
});

it("has the other pages back at once when a word has ended, and the main app a little later", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("ko-KR:dubeolsik");
  const logo = await phone.key("Talvoran");
  const voicePage = phone.keyboard.getByTestId("page-0");
  const toVoicePage = await getCenter(voicePage);
  await type(phone, "ㅎ ㅏ ㄴ");
  const word = offered(phone, "한");
  await word.waitFor();
  const now = Date.now() / 1000;
  await phone.tapAt(await phone.key("Space"), now);
  await word.waitFor({ state: "hidden" });
  // In the word's place.
  await phone.tapAt(logo, now + 0.5);
  await phone.tapAt(toVoicePage, now + 0.6);
  await expect.poll(() => voicePage.getAttribute("aria-selected", { timeout: 1000 })).toBe("true");
});

it("writes a word and a letter that two thumbs press at once, in either order", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_full");
  const pressBoth = async (first: Point, second: Point) => {
    await phone.press(first);
    await phone.press(second, 1);
    await phone.lift();
    await phone.lift(1);
  };
  await type(phone, "n i");
  await pressBoth(await phone.key("h"), await getStableCenter(offered(phone, "你")));
  await type(phone, "a o");
  await pressBoth(await getStableCenter(offered(phone, "好")), await phone.key("m"));
  await type(phone, "a Space");
  await expect.poll(() => phone.text()).toBe("你好吗");
});

it("writes the word that a screen reader presses, although a finger scrolled there before", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_full");
  await type(phone, "s h i");
  const buttons = phone.keyboard.getByRole("button");
  const count = await buttons.count();
  const { x, y } = await getStableCenter(offered(phone, "是"));
  for (const _ of [1, 2, 3]) await phone.pull({ x: x + 250, y }, { x: -250, y: 0 });
  // More words come on the way, and other ones begin at the beginning.
  await expect.poll(() => buttons.count()).toBeGreaterThan(count);
  await type(phone, "j i e");
  await getStableCenter(offered(phone, "世界"));
  await offered(phone, "世界").evaluate((word: HTMLElement) => word.click());
  await expect.poll(() => phone.text()).toBe("世界");
});

it("shows the end of a word that is too long for its place", async () => {
  const phone = await openPhone({ screen: { width: 320, height: 640, scale: 2 } });
  await phone.showKeyboard("en-US:qwerty");
  const long = "Internationalizationinternationalization";
  await type(phone, [...long].join(" "));
  const firstLetterShown = await phone.keyboard.getByText(long).evaluate((word) => {
    const place = word.closest("[role=button]")?.getBoundingClientRect() as DOMRect;
    const { left, top, height } = place;
    return document.caretRangeFromPoint(left + 40, top + height / 2)?.startOffset;
  });
  expect(firstLetterShown).toBeGreaterThan(10);

  await phone.showKeyboard("ja-JP:kana_12key_flick");
  await type(phone, [..."あかさたなはまやらわあかさたなはまやらわあかさた"].join(" "));
  await phone.tap(await phone.key("More"));
  const panel = phone.keyboard.getByTestId("candidate-panel");
  const word = await panel.getByRole("button").first().boundingBox();
  const room = await panel.boundingBox();
  expect(word?.width).toBeLessThan(room?.width ?? 0);
});

it("begins every list of words, syllables and signs at its beginning", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_full");
  await type(phone, "n");
  const first = offered(phone, "你");
  const { x, y } = await getStableCenter(first);
  await phone.pull({ x: x + 250, y }, { x: -250, y: 0 });
  await expect.poll(async () => (await getCenter(first)).x).toBeLessThan(x);
  // The same word is the first one again.
  await type(phone, "i");
  await expect.poll(async () => (await getCenter(first)).x).toBe(x);

  await phone.showKeyboard("zh-CN:pinyin_9key");
  const comma = await getStableCenter(offered(phone, "，"));
  await type(phone, "MNO GHI");
  await phone.pull(await getStableCenter(offered(phone, "n")), { x: 0, y: -60 });
  await type(phone, "Space");
  expect(await getStableCenter(offered(phone, "，"))).toEqual(comma);
});

it("shows all words in place of the keys, more of them on the way down", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_full");
  await type(phone, "s h i");
  await phone.tap(await phone.key("More"));
  const panel = phone.keyboard.getByTestId("candidate-panel");
  await panel.waitFor();
  expect(await phone.keyboard.getByLabel("q", { exact: true }).count()).toBe(0);
  const center = await getCenter(panel);
  const word = (name: string) => panel.getByRole("button", { name, exact: true });
  const rare = word("轼");
  for (let swipes = 0; swipes < 30 && (await rare.count()) === 0; swipes++) {
    await phone.press({ ...center, y: center.y + 60 });
    for (const step of [20, -20, -60]) await phone.slide({ ...center, y: center.y + step });
    // After a rest the list stays where the finger leaves it.
    await setTimeout(100);
    await phone.lift();
  }
  await rare.scrollIntoViewIfNeeded();
  await phone.tap(await getStableCenter(rare));
  await expect.poll(() => phone.text()).toBe("轼");
  // The keys come back also where there is more to choose.
  await type(phone, "n i h a o More");
  await phone.tap(await getStableCenter(word("你")));
  await phone.key("q");
});

it("ends a word in another field, and composes no password", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_full");
  const field = await phone.showMainField();
  // The main app has no field for a password itself.
  await field.evaluate((field) => {
    const password = document.createElement("input");
    password.type = "password";
    password.style.cssText = "position:fixed;top:60px;left:100px;width:100px;height:40px;z-index:9";
    field.ownerDocument.body.append(password);
  });
  const password = phone.main.locator("input[type=password]");
  await field.tap();
  await phone.settled(".keyboard");
  await phone.showPage(1);
  await type(phone, "n i");
  await password.tap();
  await type(phone, "h a o");
  expect(await field.inputValue()).toBe("ni");
  await expect.poll(() => password.inputValue()).toBe("hao");
  expect(await phone.keyboard.getByLabel("More").count()).toBe(0);
});
