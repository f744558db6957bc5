import { beforeEach, expect, it, vi } from "vitest";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";
import { openTypingPage, startKeyboard } from "./testing/openTypingPage";

beforeEach(() => () => vi.useRealTimers());

type TypingPage = Awaited<ReturnType<typeof openTypingPage>>;

/**
 * Presses keys one after another and returns the field's text. "o@400" presses the key "o" for 400
 * ms. "o@400-30" also slides the finger 30 points to the left before it lifts. "o@400+0-60" slides
 * it 60 points up.
 */
async function typeKeys(page: TypingPage, keys: string): Promise<string> {
  for (const keyPress of keys.split(" ")) {
    const [, name = "", holdMs = 40, x = 0, y = 0] =
      /^(.+?)(?:@(\d+)(?:([+-]\d+)([+-]\d+)?)?)?$/.exec(keyPress) ?? [];
    await page.press(page.getKeyCenter(name));
    await page.advanceTime(Number(holdMs));
    if (x || y) await page.slideFinger(Number(x), Number(y));
    await page.liftFinger();
    await page.advanceTime(40);
  }
  await page.advanceTime(200);
  return page.field.text;
}

it.each([
  ["de-DE:qwertz", "H a l l o", "Hallo"],
  ["de-DE:qwertz", "A shift D a", "ADa"],
  ["de-DE:qwertz", "shift shift A B shift c", "ABc"],
  // A letter between two taps on shift prevents caps lock.
  ["de-DE:qwertz", "A shift B shift C d", "ABCd"],
  ["de-DE:qwertz", "123 7 ABC space x shift Y", "7 xY"],
  ["de-DE:qwertz", "N o c h backspace return", "Noc\n"],
  ["de-DE:qwertz", "gap:a gap:l 123 7 8 gap:backspace", "Al7"],
  // A long press types the first character of the menu. If the finger slides, the character under
  // the finger is typed or, beyond the end of the menu, the last one.
  ["de-DE:qwertz", "S s@400 o@400-45 o@400-300", "Sßòø"],
  ["de-DE:qwertz", "S@400 a@400+10 q@400", "ẞäq"],
  // This menu is too wide to begin directly above its key. When the finger moves up, it selects
  // whichever item is above the key.
  ["en-US:qwerty", "E e@400 e@400+0-60 e@400+0+60", "Eeèe"],
  ["nb-NO:qwerty", "123 KR kr", "KRkr"],
  ["ca:qwerty", "L l@400-80 123 2@400", "Ll·l2n"],
  ["es-ES:qwerty", "123 ?@400", "¿"],
  // These tests run without a composition engine, so these layouts insert the codes of their keys.
  ["ko-KR:dubeolsik", "ㅁ shift ㅃ ㅂ@400+40", "aQQ"],
  ["zh-CN:pinyin_full", "n shift I a@400", "nIā"],
  ["zh-CN:pinyin_9key", "ABC ABC GHI@400-60 @#.@400+0-60 换行", "22g#\n"],
])("on the layout %s, pressing the keys %j types %j", async (id, keys, text) => {
  const page = await openTypingPage(`ime:${id}`);
  expect(await typeKeys(page, keys)).toBe(text);
});

it.each([
  ["た た", "ち"],
  ["た た た た た た", "た"],
  ["た な た", "たなた"],
  // Backspace deletes the first "た", so the last tap types a new character instead of replacing
  // one.
  ["な た backspace@405 た", "なた"],
  ["や や や や", "や"],
  ["､｡?! ､｡?!", "、、"],
  // A flick selects a character by its direction, with or without a long press. If there is no
  // character in that direction, the key types its main character.
  ["あ@400-60 あ@40+30 わ@40+0+30 や@40-30", "いえわ「"],
  ["あ rotateCounterClockwise", "お"],
  ["^_^ cursorRight rotateCounterClockwise", "^_^"],
  ["ABC ABC ABC a/A JKL@40-20", "Bk"],
  ["ABC ☆123 1 1 2@40+0-30 rotateClockwise", "☆€"],
])("on the Japanese layout, pressing the keys %j types %j", async (keys, text) => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick");
  expect(await typeKeys(page, keys)).toBe(text);
});

it.each([
  ["ABC ABC ABC", "xb"],
  ["ABC ABC a/A", "xA"],
  ["ABC ABC rotateCounterClockwise", "xc"],
])(
  "pressing the keys %j types %j even if the host app reports changes a second late",
  async (keys, text) => {
    const page = await openTypingPage("ime:ja-JP:kana_12key_flick", "x");
    page.phone.settings.update({ reportDelay: 1000 });
    await typeKeys(page, keys);
    await page.advanceTime(3000);
    expect(page.field.text).toBe(text);
  },
);

it("the Japanese keyboard's keys for character variants and upper/lower case don't change selected text", async () => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick", "かabc");
  page.field.select(1, 4);
  page.phone.hostField.onHostTextDidChange();
  expect(await typeKeys(page, "rotateCounterClockwise")).toBe("かabc");
  page.field.select(2, 4);
  page.phone.hostField.onHostTextDidChange();
  expect(await typeKeys(page, "ABC a/A")).toBe("かabc");
});

it("moving the cursor ends a multi-tap, so the next tap on the same key inserts a new character", async () => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick", "東京です");
  await typeKeys(page, "ABC");
  const tap = () => typeKeys(page, "ABC");
  await tap();
  page.field.select(2, 2);
  page.phone.hostField.onHostTextDidChange();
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
])(
  "when the cursor is after the text %j, the keyboard shows the letter key %s (keyboardType: %s)",
  async (text, letter, keyboardType = 0) => {
    const page = await openTypingPage("ime:de-DE:qwertz", text, { keyboardType });
    expect(await typeKeys(page, letter)).toBe(text + letter);
  },
);

it("turns on shift at the start of a sentence when the keyboard page opens or the focus changes", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz");
  await typeKeys(page, "H i");
  const reopenPageWithText = async (text: string) => {
    page.switchPage(1);
    page.phone.hostField.onHostTextWillChange();
    page.field.replace(0, page.field.text.length, text);
    page.phone.hostField.onHostTextDidChange();
    await page.advanceTime(100);
    page.switchPage(0);
    await page.advanceTime(100);
    return page.getInfoState().shiftState;
  };
  expect([await reopenPageWithText("Hallo "), await reopenPageWithText("Hallo. ")]).toEqual([
    "off",
    "shift",
  ]);
  await typeKeys(page, "A");
  page.phone.focusField(new FakeTextField());
  await page.advanceTime(100);
  expect(page.getInfoState().shiftState).toBe("shift");
  await typeKeys(page, "A shift shift");
  expect(await reopenPageWithText("Hallo ")).toBe("capsLock");
  page.phone.blurField();
  await page.advanceTime(100);
  expect(await reopenPageWithText("Hallo ")).toBe("off");
});

it("doesn't auto-capitalize after a period was deleted or the cursor was moved into a sentence", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "Thank you.");
  expect(await typeKeys(page, "backspace space n")).toBe("Thank you n");
  const otherPage = await openTypingPage("ime:de-DE:qwertz", "Thank you.");
  otherPage.field.select(5, 5);
  otherPage.phone.hostField.onHostTextDidChange();
  await otherPage.advanceTime(100);
  expect(await typeKeys(otherPage, "s")).toBe("Thanks you.");
});

it("doesn't auto-capitalize in the middle of a word when the host app reports an empty field late", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "x");
  page.phone.settings.update({ reportDelay: 200 });
  expect(await typeKeys(page, "backspace h a l l o")).toBe("hallo");
});

it("distinguishes page swipes from key presses when touch events are delayed", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz");
  await page.swipeWhileBusy(page.getKeyCenter("T"), -60);
  await page.advanceTime(1000);
  expect(await typeKeys(page, "T e")).toBe("Te");
  await page.press(page.getKeyCenter("n"));
  page.blockJsThread(350);
  await page.slideFinger(-60);
  await page.advanceTime(400);
  // A second finger neither types a letter nor prevents the page change.
  await page.press(page.getKeyCenter("e"), 1);
  await page.advanceTime(250);
  await page.slideFinger(-140);
  await page.liftFinger();
  await page.liftFinger(1);
  await page.advanceTime(1000);
  expect([page.field.text, page.getPageIndex()]).toEqual(["Te", 1]);
  const kanaPage = await openTypingPage("ime:ja-JP:kana_12key_flick");
  await kanaPage.swipeWhileBusy(kanaPage.getKeyCenter("か"), 60);
  await kanaPage.swipeWhileBusy(kanaPage.getKeyCenter("か"), -60);
  await kanaPage.advanceTime(1000);
  expect([kanaPage.field.text, kanaPage.getPageIndex()]).toEqual(["けき", 0]);
});

it("tapping a candidate doesn't press the key underneath, even if native touch events are delayed", async () => {
  const page = await openTypingPage("ime:zh-CN:pinyin_full");
  const key = page.getKeyCenter("l");
  page.openCandidatePanel();
  await page.swipeWhileBusy(key, 0, 0, page.closeCandidatePanel);
  expect(page.field.text).toBe("");
  expect(await typeKeys(page, "l")).toBe("l");
});

it("selects the tapped candidate even if React Native's touch events are delayed", async () => {
  const page = await openTypingPage("ime:en-US:qwerty", "", { hasEngine: true });
  await page.tapWithLateViewTouches({ point: page.getKeyCenter("H") });
  const target = page.getCandidate(1);
  await page.tapWithLateViewTouches({ point: { x: 100, y: 38 }, select: target?.select });
  expect(page.field.text).toBe(`${target?.candidate.text} `);
});

it("inserts all tapped symbols even if React Native's touch events are delayed", async () => {
  const page = await openTypingPage("ime:zh-CN:pinyin_9key", "", { hasEngine: true });
  const taps = ["，", "。", "？"].map((symbol, index) => ({
    point: { x: 20, y: 80 + 30 * index },
    select: () => page.enqueueTyping(() => page.insertSymbol(symbol)),
  }));
  await page.tapWithLateViewTouches(...taps);
  expect(page.field.text).toBe("，。？");
});

it("quick taps at the same position select several candidates while the user is composing a word", async () => {
  const page = await openTypingPage("ime:zh-CN:pinyin_full", "", { hasEngine: true });
  await typeKeys(page, "n i h a o m a");
  for (const word of ["你", "好"]) {
    const { candidates } = page.getEngineState();
    const target = page.getCandidate(candidates.findIndex(({ text }) => text === word));
    await page.press({ x: 100, y: 38 }, 0, target?.select);
    await page.liftFinger();
    await page.advanceTime(100);
  }
  expect(page.field.text).toBe("你好ma");
});

it("enables the return key as soon as the text field is no longer empty", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "", { isReturnKeyDisabled: true });
  expect(await typeKeys(page, "return")).toBe("");
  expect(await typeKeys(page, "A return")).toBe("A\n");
});

it("long-pressing and dragging the space bar moves the cursor without typing a space", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "Dear Nora");
  await page.press(page.getKeyCenter("space"));
  await page.advanceTime(320);
  expect(page.getInfoState().isCursorMoving).toBe(true);
  await page.slideFinger(-12);
  await page.slideFinger(-13);
  await page.liftFinger();
  await page.advanceTime(100);
  expect([page.field.selectionStart, page.getInfoState().isCursorMoving]).toEqual([4, false]);
  expect(await typeKeys(page, "space")).toBe("Dear  Nora");
});

it.each([10, 20, 30])(
  "never moves the cursor into the middle of an emoji if the host app reports only %i UTF-16 units of text",
  async (textWindow) => {
    const familyEmoji = "👨‍👩‍👧";
    const page = await openTypingPage("ime:de-DE:qwertz", familyEmoji.repeat(9));
    page.phone.settings.update({ textWindow });
    await page.press(page.getKeyCenter("space"));
    await page.advanceTime(320);
    for (const distance of [-10, -10, 10]) {
      const { selectionStart } = page.field;
      await page.slideFinger(0, distance);
      await page.advanceTime(100);
      expect(Math.sign(page.field.selectionStart - selectionStart)).toBe(Math.sign(distance));
      expect(page.field.selectionStart % familyEmoji.length).toBe(0);
    }
    await page.liftFinger();
  },
);

it("starts a new word after the cursor has moved, even if the host app reports the move late", async () => {
  const page = await openTypingPage("ime:en-US:qwerty", "", { hasEngine: true });
  page.phone.settings.update({ reportDelay: 500 });
  await typeKeys(page, "H space@900-5 e");
  expect(page.getEngineState().input).toBe("e");
  expect(page.field.text).toBe("eH");
});

it("holding backspace keeps deleting until the finger is lifted", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "0123456789");
  await page.press(page.getKeyCenter("backspace"));
  await page.advanceTime(970);
  await page.liftFinger();
  await page.advanceTime(500);
  expect(page.field.text).toBe("01");
});

it.each([
  ["the keyboard page changes", (page: TypingPage) => page.switchPage()],
  ["the candidate panel opens", (page: TypingPage) => page.openCandidatePanel()],
  ["Android cancels the touch", (page: TypingPage) => page.cancelTouch()],
])("cancels a key press if %s before the key is released", async (_, interrupt) => {
  for (const key of ["a", "backspace", "space"]) {
    const page = await openTypingPage("ime:de-DE:qwertz", "Dear Nora");
    await page.press(page.getKeyCenter(key));
    await page.advanceTime(100);
    await interrupt(page);
    await page.advanceTime(1000);
    expect([
      page.field.text,
      page.getInfoState().overlay,
      page.getInfoState().isCursorMoving,
    ]).toEqual(["Dear Nora", null, false]);
  }
});

it.each([
  ["あ rotateCounterClockwise", "お"],
  // The arrow key commits the word. After that, the space bar types a space instead of selecting a
  // candidate.
  ["あ cursorRight space", "あ "],
  ["あ ABC ☆123 1", "あ1"],
])(
  "while the user is composing Japanese text, pressing the keys %j types %j",
  async (keys, text) => {
    const page = await openTypingPage("ime:ja-JP:kana_12key_flick", "", { hasEngine: true });
    expect(await typeKeys(page, keys)).toBe(text);
  },
);

type ThumbsTestCase = [steps: string, text: string];

it.each<ThumbsTestCase>([
  ["か:0 ^_^:1 lift:0 lift:1", "が"],
  ["か:0 slide:0 な:1 lift:0 lift:1", "きな"],
  ["は:0 ^_^:1 lift:0 ^_^:2 lift:1 lift:2", "ぱ"],
])('on the Japanese layout, the overlapping touches "%s" type "%s"', async (steps, text) => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick", "", { hasEngine: true });
  for (const step of steps.split(" ")) {
    const [name = "", finger = ""] = step.split(":");
    if (name === "lift") await page.liftFinger(Number(finger));
    else if (name === "slide") await page.slideFinger(-30, 0, Number(finger));
    else await page.press(page.getKeyCenter(name), Number(finger));
    await page.advanceTime(30);
  }
  await page.advanceTime(200);
  expect(page.field.text).toBe(text);
});

it.each([true, false])(
  "a thumb resting on a key doesn't block typing (React Native touch events before native ones: %s)",
  async (isViewTouchFirst) => {
    const page = await openTypingPage("ime:de-DE:qwertz", "", { isViewTouchFirst });
    await page.press(page.getKeyCenter("A"));
    for (const key of ["S", "d", "f"]) {
      await page.press(page.getKeyCenter(key), 1);
      await page.advanceTime(50);
      await page.liftFinger(1);
      await page.advanceTime(450);
      await page.slideFinger(12);
    }
    await page.liftFinger();
    expect([page.field.text, page.getPageIndex()]).toEqual(["Asdf", 0]);
  },
);

it.each([true, false])(
  "double-tapping a notice doesn't press the key underneath (React Native touch events before native ones: %s)",
  async (isViewTouchFirst) => {
    const page = await openTypingPage("ime:de-DE:qwertz", "", { isViewTouchFirst });
    const key = page.getKeyCenter("T");
    await page.tapNotice(key);
    await page.press(key);
    await page.liftFinger();
    expect(page.field.text).toBe("");
    await page.advanceTime(600);
    expect(await typeKeys(page, "T")).toBe("T");
  },
);

it("swiping switches keyboard pages even if an earlier touch-up event was lost", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz");
  page.phone.emit("keyboard", "onNativeTouchStart", {
    touches: [{ id: 0, ...page.getKeyCenter("N") }],
  });
  await page.press(page.getKeyCenter("E"));
  await page.advanceTime(250);
  await page.slideFinger(2);
  await page.liftFinger();
  await page.advanceTime(500);
  await page.press(page.getKeyCenter("t"));
  await page.slideFinger(-60);
  await page.slideFinger(-140);
  await page.liftFinger();
  await page.advanceTime(1000);
  expect(page.getPageIndex()).toBe(1);
});

it("stops deleting text and moving the cursor when the finger is lifted, even if the host app is slow", async () => {
  const phone = new FaultyPhone();
  const openPage = await startKeyboard(phone);
  phone.getFault = (callName) =>
    callName.startsWith("KeyboardServiceModule.") ? { delayMs: 150 } : {};
  const page = await openPage("ime:de-DE:qwertz", "0123456789".repeat(4));
  await page.press(page.getKeyCenter("backspace"));
  await page.advanceTime(1500);
  await page.liftFinger();
  const { length } = page.field.text;
  expect(length).toBeLessThan(40);
  await page.advanceTime(3000);
  expect(page.field.text).toHaveLength(length);
  // The key is released before the host app has reported whether there is any text to delete.
  await typeKeys(page, "backspace@430");
  await page.advanceTime(1000);
  expect(page.field.text).toHaveLength(length - 1);

  await page.press(page.getKeyCenter("space"));
  await page.advanceTime(900);
  for (let slideCount = 0; slideCount < 20; slideCount++) {
    await page.slideFinger(-10);
    await page.advanceTime(20);
  }
  const { selectionStart } = page.field;
  await page.liftFinger();
  await page.advanceTime(3000);
  expect(selectionStart).toBeLessThan(length - 1);
  expect(page.field.selectionStart).toBe(selectionStart);
});

it("dragging the space bar or pressing the arrow key moves the cursor past a whole emoji", async () => {
  const familyEmoji = "👨‍👩‍👧‍👦";
  const page = await openTypingPage("ime:de-DE:qwertz", `a${familyEmoji}é`);
  const moveCaret = async (x: number, y = 0) => {
    await page.press(page.getKeyCenter("space"));
    await page.advanceTime(320);
    await page.slideFinger(x, y);
    await page.liftFinger();
    await page.advanceTime(100);
    return page.field.selectionStart;
  };
  expect([await moveCaret(-10), await moveCaret(5), await moveCaret(-5)]).toEqual([1, 12, 1]);
  expect([await moveCaret(0, 12), await moveCaret(0, -12)]).toEqual([page.field.text.length, 0]);
  const kanaPage = await openTypingPage("ime:ja-JP:kana_12key_flick", `${familyEmoji}!`);
  kanaPage.field.select(0, 0);
  kanaPage.phone.hostField.onHostTextDidChange();
  expect(await typeKeys(kanaPage, "cursorRight か")).toBe(`${familyEmoji}か!`);
});

it("dragging quickly back and forth on the space bar leaves the cursor in place", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz", "See you 👍");
  page.field.select(3, 3);
  page.phone.hostField.onHostTextDidChange();
  await page.press(page.getKeyCenter("space"));
  await page.advanceTime(300);
  await Promise.all([page.slideFinger(5), page.slideFinger(-5)]);
  await page.advanceTime(100);
  await page.slideFinger(-5);
  await page.advanceTime(100);
  await page.liftFinger();
  expect(page.field.selectionStart).toBe(2);
});

it("the flick popup highlights the flicked character even if the finger moved before the popup opened", async () => {
  const page = await openTypingPage("ime:zh-CN:pinyin_9key");
  await page.press(page.getKeyCenter("ABC"));
  await page.slideFinger(0, -50);
  await page.advanceTime(400);
  expect(page.getInfoState().overlay).toMatchObject({ type: "flick", choice: "top" });
});

it("auto-capitalizes the next message after the host app has silently cleared the text field", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz");
  expect(await typeKeys(page, "H i")).toBe("Hi");
  page.field.replace(0, 2, "");
  await page.advanceTime(300);
  expect(await typeKeys(page, "H o")).toBe("Ho");
  // The next letter is also capitalised after the user has deleted everything and the host app
  // reports changes late.
  page.phone.settings.update({ reportDelay: 150 });
  expect(await typeKeys(page, "backspace backspace")).toBe("");
  expect(await typeKeys(page, "N o")).toBe("No");
});

it("keeps shift on if the user pressed it after the host app had silently cleared the text field", async () => {
  const page = await openTypingPage("ime:ko-KR:dubeolsik");
  page.phone.settings.update({ reportDelay: 60 });
  expect(await typeKeys(page, "ㅅ")).toBe("t");
  page.field.replace(0, 1, "");
  await page.advanceTime(300);
  await typeKeys(page, "shift");
  expect(await typeKeys(page, "ㅆ")).toBe("T");
});

it("doesn't turn on shift when the host app reports a change without including the text", async () => {
  const page = await openTypingPage("ime:de-DE:qwertz");
  await typeKeys(page, "H a");
  page.phone.emit("keyboard", "onTextDidChange", {});
  await page.advanceTime(300);
  expect(page.getInfoState().shiftState).toBe("off");
});

it("flicking a key vibrates only if the key has a character in that direction", async () => {
  const page = await openTypingPage("ime:ja-JP:kana_12key_flick");
  let hapticCount = 0;
  page.phone.vibrate = () => {
    hapticCount++;
  };
  await page.press(page.getKeyCenter("わ"));
  await page.advanceTime(400);
  const countAtOpening = hapticCount;
  await page.slideFinger(0, 60);
  expect(hapticCount).toBe(countAtOpening);
  await page.slideFinger(0, -120);
  expect(hapticCount).toBe(countAtOpening + 1);
  await page.liftFinger();
  page.setHaptics(false);
  await typeKeys(page, "わ");
  expect(hapticCount).toBe(countAtOpening + 1);
});
