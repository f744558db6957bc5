import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter, type PhoneInBrowser, type Point } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";

/** Taps the keys in this order. "o>ö" is a long press on "o" that ends on "ö" in the popup. */
async function typeKeys(phone: PhoneInBrowser, keys: string): Promise<void> {
  for (const keyPress of keys.split(" ")) {
    const [, key = keyPress, variant] = /^(.+)>(.+)$/.exec(keyPress) ?? [];
    await phone.touchDown(await phone.getKeyCenter(key));
    if (variant)
      await phone.touchMove(await getCenter(phone.keyboard.getByText(variant, { exact: true })));
    await phone.touchUp();
  }
}

it("types capital letters, accented letters and punctuation marks in German and Russian", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("de-DE:qwertz");
  await typeKeys(phone, "S c h o>ö n e Space Shift G r u>ü s>ß r Delete e Numbers !");
  await expect.poll(() => phone.getNoteText()).toBe("Schöne Grüße!");
  await phone.openInputMethods("ru-RU:jcuken");
  await typeKeys(phone, "Е>Ё л к а Space ь>ъ Numbers , АБВ Space д а");
  await expect.poll(() => phone.getNoteText()).toBe("Ёлка ъ, да");
  expect(phone.errors).toEqual([]);
});

it("types all letters tapped before a keyboard page switch, even if the touch events are delayed", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("de-DE:qwertz", "ru-RU:jcuken");
  const keyCenters = await Promise.all([..."HALO"].map((key) => phone.getKeyCenter(key)));
  const nextPageTab = await getCenter(phone.keyboard.getByTestId("page-2"));
  // Send all taps together, so that they arrive faster than the keyboard can handle them.
  const touchPoints = [0, 1, 2, 2, 3, 1, 2, 2, 3].map((index) => keyCenters[index] as Point);
  await Promise.all([...touchPoints, nextPageTab].map((point) => phone.tap(point)));
  await phone.getKeyCenter("й");
  await expect.poll(() => phone.getNoteText()).toBe("Halloallo");
  expect(phone.errors).toEqual([]);
});

it("on the Japanese number layout, repeated taps and flicks on a key type its alternative characters", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("ja-JP:kana_12key_flick");
  await typeKeys(phone, "ABC Numbers");
  const firstKey = await phone.getKeyCenter("1");
  // Send the taps together, because a tap after a pause would type a new character.
  await Promise.all([phone.tap(firstKey), phone.tap(firstKey), phone.tap(firstKey)]);
  const secondKey = await phone.getKeyCenter("2");
  for (const [x, y] of [
    [-40, 0],
    [0, -40],
    [40, 0],
    [0, 40],
  ] as const) {
    await phone.touchDown(secondKey);
    await phone.touchMove({ x: secondKey.x + x, y: secondKey.y + y });
    await phone.touchUp();
  }
  await expect.poll(() => phone.getNoteText()).toBe("♪¥$€2");

  await phone.touchDown(secondKey);
  const flickOption = phone.keyboard.getByText("€", { exact: true });
  await flickOption.waitFor();
  expect(await flickOption.evaluate(isVisible)).toBe(true);
  await phone.touchUp();
});

/** Whether at least a part of the element is visible, and not clipped by its ancestors. */
const isVisible = (element: Element) =>
  new Promise<boolean>((resolve) =>
    new IntersectionObserver(([entry]) => resolve(entry?.isIntersecting ?? false)).observe(element),
  );

it("typing after a dictation auto-capitalizes only the first letter of a sentence", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openInputMethods("de-DE:qwertz");
  const dictate = async (text: string) => {
    await phone.switchKeyboardPage(0);
    await phone.tap(await phone.getKeyCenter("Tap to speak"));
    await playSpeech(phone, text);
    await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  };
  const expectText = (text: string) =>
    expect.poll(() => phone.getNoteText(), { timeout: 20_000 }).toBe(text);
  await dictate("thank you very much");
  await expectText("Thank you very much.");
  // Retry the tap, because the keyboard can't switch pages until shortly after the dictated text
  // has appeared.
  const typingPageTab = phone.keyboard.getByTestId("page-1");
  await expect
    .poll(async () => {
      await phone.tap(await getCenter(typingPageTab));
      return typingPageTab.getAttribute("aria-selected");
    })
    .toBe("true");
  await typeKeys(phone, "Delete Space d e a r Space");
  await expectText("Thank you very much dear ");
  // Switch to the voice page and back, first in the middle of a sentence, then after its end.
  await phone.switchKeyboardPage(0);
  await phone.switchKeyboardPage(1);
  await typeKeys(phone, "n o r a Numbers . ABC");
  await phone.switchKeyboardPage(0);
  await phone.switchKeyboardPage(1);
  await typeKeys(phone, "Space S e e Space y o u");
  await expectText("Thank you very much dear nora. See you");
  expect(phone.errors).toEqual([]);
});

it("a short tap isn't mistaken for a long press on a slow device", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openInputMethods("de-DE:qwertz");
  await typeKeys(phone, "T");
  // A long press would open a popup or, on the space bar, let the user move the caret.
  for (const key of ["e", "Space", "a"]) {
    await phone.tapWithLateRelease(await phone.getKeyCenter(key), 410);
  }
  await expect.poll(() => phone.getNoteText()).toBe("Te a");
  await phone.switchKeyboardPage(0);
  await phone.tapWithLateRelease(await getCenter(phone.keyboard.getByTestId("symbols")), 450);
  await expect.poll(() => phone.getNoteText()).toBe("Te a@");
  await phone.tapWithLateRelease(await phone.getKeyCenter("Tap to speak"), 450);
  await phone.getKeyCenter("Tap again to finish");
  expect(phone.errors).toEqual([]);
});

it("dragging on the space bar moves the cursor", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("de-DE:qwertz");
  await typeKeys(phone, "N o r a");
  const spaceBarCenter = await phone.getKeyCenter("Space");
  await phone.touchDown(spaceBarCenter);
  await phone.keyboard.getByText("123").waitFor({ state: "detached" });
  for (const x of [4, 8, 12])
    await phone.touchMove({ x: spaceBarCenter.x - x, y: spaceBarCenter.y });
  // Wait until the caret has moved, because lifting the finger cancels pending movements.
  const getCaretOffset = () =>
    phone.page
      .locator(".notes textarea")
      .evaluate((note: HTMLTextAreaElement) => note.selectionEnd);
  await expect.poll(getCaretOffset).toBe(2);
  await phone.touchUp();
  await typeKeys(phone, "h");
  await expect.poll(() => phone.getNoteText()).toBe("Nohra");
  await phone.touchDown(await phone.getKeyCenter("Delete"));
  await expect.poll(() => phone.getNoteText()).toBe("ra");
  await phone.touchUp();
  await typeKeys(phone, "e");
  await expect.poll(() => phone.getNoteText()).toBe("era");
});

it("no letters are lost when the user types fast with two thumbs", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("de-DE:qwertz");
  await typeKeys(phone, "T");
  const letters = [..."qwrtzpdfghjklxcvbm"];
  const keyCenters = new Map(
    await Promise.all(letters.map(async (key) => [key, await phone.getKeyCenter(key)] as const)),
  );

  // Collect the labels of all elements that change while one key is pressed and released.
  const changedLabels = await phone.keyboard.locator("body").evaluateHandle((body) => {
    const labels = new Set<string>();
    new MutationObserver((mutations) => {
      for (const { target } of mutations) {
        const element = target instanceof Element ? target : target.parentElement;
        labels.add(element?.closest("[aria-label]")?.getAttribute("aria-label") ?? "preview");
      }
    }).observe(body, { subtree: true, childList: true, attributes: true, characterData: true });
    return labels;
  });
  await phone.tap(keyCenters.get("g") ?? { x: 0, y: 0 });
  await expect.poll(() => phone.getNoteText()).toBe("Tg");
  await expect
    .poll(() => changedLabels.evaluate((labels) => [...labels].sort()))
    .toEqual(["g", "preview"]);

  let expectedText = "Tg";
  const touchEvents: Promise<unknown>[] = [];
  for (let touchIndex = 0; touchIndex < 300; touchIndex++) {
    const letter = letters[(touchIndex * 7 + (touchIndex >> 4)) % letters.length] as string;
    expectedText += letter;
    // Put each finger down before lifting the other one.
    touchEvents.push(phone.touchDown(keyCenters.get(letter) ?? { x: 0, y: 0 }, touchIndex % 2));
    if (touchIndex > 0) touchEvents.push(phone.touchUp((touchIndex + 1) % 2));
  }
  touchEvents.push(phone.touchUp(1));
  await Promise.all(touchEvents);
  await expect.poll(() => phone.getNoteText()).toBe(expectedText);
});
