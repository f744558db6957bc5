import { expect, it } from "vitest";
import { getCenter, type PhoneInBrowser, type Point } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";

/** Taps one key after another; "o>ö" holds the first and lifts the finger over the second. */
async function type(phone: PhoneInBrowser, keys: string): Promise<void> {
  for (const word of keys.split(" ")) {
    const [, key = word, variant] = /^(.+)>(.+)$/.exec(word) ?? [];
    await phone.press(await phone.key(key));
    if (variant)
      await phone.slide(await getCenter(phone.keyboard.getByText(variant, { exact: true })));
    await phone.lift();
  }
}

it("writes sentences with capitals, accents and a correction", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("de-DE:qwertz");
  await type(phone, "S c h o>ö n e Space Shift G r u>ü s>ß r Delete e Numbers !");
  await expect.poll(() => phone.text()).toBe("Schöne Grüße!");
  await phone.showKeyboard("ru-RU:jcuken");
  await type(phone, "Е>Ё л к а Space ь>ъ Numbers , АБВ Space д а");
  await expect.poll(() => phone.text()).toBe("Ёлка ъ, да");
  expect(phone.errors).toEqual([]);
});

it("writes every letter that was touched before the page turned, however busy the phone", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("de-DE:qwertz", "ru-RU:jcuken");
  const places = await Promise.all([..."HALO"].map((key) => phone.key(key)));
  const next = await getCenter(phone.keyboard.getByTestId("page-2"));
  // All at once: the keyboard hears of the first letter when the last touch is over.
  const touches = [0, 1, 2, 2, 3, 1, 2, 2, 3].map((key) => places[key] as Point);
  await Promise.all([...touches, next].map((place) => phone.tap(place)));
  await phone.key("й");
  await expect.poll(() => phone.text()).toBe("Halloallo");
  expect(phone.errors).toEqual([]);
});

it("chooses among a key's characters by quick taps and by flicks", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("ja-JP:kana_12key_flick");
  await type(phone, "ABC Numbers");
  const one = await phone.key("1");
  // At once: a pause would begin a new character.
  await Promise.all([phone.tap(one), phone.tap(one), phone.tap(one)]);
  const two = await phone.key("2");
  for (const [x, y] of [
    [-40, 0],
    [0, -40],
    [40, 0],
    [0, 40],
  ] as const) {
    await phone.press(two);
    await phone.slide({ x: two.x + x, y: two.y + y });
    await phone.lift();
  }
  await expect.poll(() => phone.text()).toBe("♪¥$€2");

  await phone.press(two);
  const arm = phone.keyboard.getByText("€", { exact: true });
  await arm.waitFor();
  expect(await arm.evaluate(isSeen)).toBe(true);
  await phone.lift();
});

/** Whatever lies around it may cut it off. */
const isSeen = (element: Element) =>
  new Promise<boolean>((resolve) =>
    new IntersectionObserver(([entry]) => resolve(entry?.isIntersecting ?? false)).observe(element),
  );

it("mends dictated sentences by hand, with a capital only where one begins", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.showKeyboard("de-DE:qwertz");
  const dictate = async (text: string) => {
    await phone.showPage(0);
    await phone.tap(await phone.key("Tap to speak"));
    await playSpeech(phone, text);
    await phone.tap(await phone.key("Tap again to finish"));
  };
  const shows = (text: string) => expect.poll(() => phone.text(), { timeout: 20_000 }).toBe(text);
  await dictate("thank you very much");
  await shows("Thank you very much.");
  // The pages stay where they are until the keyboard knows what the note has made of the text.
  const tab = phone.keyboard.getByTestId("page-1");
  await expect
    .poll(async () => {
      await phone.tap(await getCenter(tab));
      return tab.getAttribute("aria-selected");
    })
    .toBe("true");
  await type(phone, "Delete Space d e a r Space");
  await shows("Thank you very much dear ");
  // A look at the voice page in the middle of a sentence, and one at its end.
  await phone.showPage(0);
  await phone.showPage(1);
  await type(phone, "n o r a Numbers . ABC");
  await phone.showPage(0);
  await phone.showPage(1);
  await type(phone, "Space S e e Space y o u");
  await shows("Thank you very much dear nora. See you");
  expect(phone.errors).toEqual([]);
});

it("takes a short touch for a tap, however slow the processor is", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.showKeyboard("de-DE:qwertz");
  await type(phone, "T");
  // Long enough for a menu and for the caret to be moved.
  for (const key of ["e", "Space", "a"]) {
    await phone.tapUnheard(await phone.key(key), 410);
  }
  await expect.poll(() => phone.text()).toBe("Te a");
  await phone.showPage(0);
  await phone.tapUnheard(await getCenter(phone.keyboard.getByTestId("symbols")), 450);
  await expect.poll(() => phone.text()).toBe("Te a@");
  await phone.tapUnheard(await phone.key("Tap to speak"), 450);
  await phone.key("Tap again to finish");
  expect(phone.errors).toEqual([]);
});

it("moves the caret with the space bar, and deletes while backspace is held", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("de-DE:qwertz");
  await type(phone, "N o r a");
  const space = await phone.key("Space");
  await phone.press(space);
  await phone.keyboard.getByText("123").waitFor({ state: "detached" });
  for (const x of [4, 8, 12]) await phone.slide({ x: space.x - x, y: space.y });
  // Steps that the host has not made when the finger lifts are dropped.
  const caret = () =>
    phone.page
      .locator(".notes textarea")
      .evaluate((note: HTMLTextAreaElement) => note.selectionEnd);
  await expect.poll(caret).toBe(2);
  await phone.lift();
  await type(phone, "h");
  await expect.poll(() => phone.text()).toBe("Nohra");
  await phone.press(await phone.key("Delete"));
  await expect.poll(() => phone.text()).toBe("ra");
  await phone.lift();
  await type(phone, "e");
  await expect.poll(() => phone.text()).toBe("era");
});

it("misses no letter of two thumbs that overlap, and draws only what they press", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("de-DE:qwertz");
  await type(phone, "T");
  const letters = [..."qwrtzpdfghjklxcvbm"];
  const places = new Map(
    await Promise.all(letters.map(async (key) => [key, await phone.key(key)] as const)),
  );

  // Whatever changes while one key is pressed and let go.
  const changed = await phone.keyboard.locator("body").evaluateHandle((body) => {
    const names = new Set<string>();
    new MutationObserver((changes) => {
      for (const { target } of changes) {
        const element = target instanceof Element ? target : target.parentElement;
        names.add(element?.closest("[aria-label]")?.getAttribute("aria-label") ?? "preview");
      }
    }).observe(body, { subtree: true, childList: true, attributes: true, characterData: true });
    return names;
  });
  await phone.tap(places.get("g") ?? { x: 0, y: 0 });
  await expect.poll(() => phone.text()).toBe("Tg");
  await expect.poll(() => changed.evaluate((names) => [...names].sort())).toEqual(["g", "preview"]);

  let text = "Tg";
  const sent: Promise<unknown>[] = [];
  for (let touch = 0; touch < 300; touch++) {
    const letter = letters[(touch * 7 + (touch >> 4)) % letters.length] as string;
    text += letter;
    // Each finger goes down before the one before has lifted.
    sent.push(phone.press(places.get(letter) ?? { x: 0, y: 0 }, touch % 2));
    if (touch > 0) sent.push(phone.lift((touch + 1) % 2));
  }
  sent.push(phone.lift(1));
  await Promise.all(sent);
  await expect.poll(() => phone.text()).toBe(text);
});
