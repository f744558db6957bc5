import { expect, it } from "vitest";
import { fillHistory } from "./fillHistory";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";
import { ScreenReader } from "./ScreenReader";

/** As the host numbers what its return key does. */
const SEND = 4;

/** A message to write, for somebody who sees nothing. */
async function openMessage() {
  const phone = await openPhone({ ...SILENT_MICROPHONE, host: { returnType: SEND } });
  await phone.write();
  const keyboard = await ScreenReader.of(phone, "keyboard");
  const note = phone.page.getByLabel("Note");
  await note.evaluate((field: HTMLTextAreaElement) =>
    field.addEventListener("keydown", ({ key }) => field.setAttribute("data-heard", key)),
  );
  const pressSend = async () => {
    await keyboard.press("send");
    return note.getAttribute("data-heard");
  };
  return {
    phone,
    keyboard,
    shows: (text: string) => expect.poll(() => phone.text(), { timeout: 20_000 }).toBe(text),
    /** The key sends nothing before the keyboard knows that there is a text. */
    send: () => expect.poll(pressSend).toBe("Enter"),
  };
}

it("dictates, takes back, sends and translates a sentence for somebody who sees nothing", async () => {
  const { phone, keyboard, shows, send } = await openMessage();
  const names = (await keyboard.controls()).map(({ name }) => name);
  // Nothing of the pages beside the one in view.
  expect(names).toEqual([
    ...["Talvoran", "Voice", "English (US)"],
    ...["Tap to speak", "send", "Delete", "@"],
  ]);
  await keyboard.press("Tap to speak");
  await playSpeech(phone, "where is the station");
  await keyboard.press("Tap again to finish");
  await shows("Where is the station?");
  await keyboard.press("Undo");
  await shows("");
  await keyboard.press("Redo");
  await shows("Where is the station?");
  await send();
  await phone.write();
  await keyboard.choose("Tap to speak", "Translate");
  await playSpeech(phone, "where is the station");
  await keyboard.press("Tap again to finish");
  await shows("Wo ist der Bahnhof?");
  expect(phone.errors).toEqual([]);
});

it("types, corrects and sends a word for them", async () => {
  const { phone, keyboard, shows, send } = await openMessage();
  const press = async (...names: string[]) => {
    for (const name of names) await keyboard.press(name);
  };
  await press("English (US)");
  await phone.keyboard.getByRole("switch", { name: "Shift", checked: true }).waitFor();
  const keys = (await keyboard.controls()).filter(({ role }) => role !== "tab");
  expect(keys.map(({ name }) => name)).toEqual([
    ...["Talvoran", ..."QWERTYUIOPASDFGHJKL"],
    ...["Shift", ..."ZXCVBNM", "Delete"],
    ...["Numbers", "Space", "send"],
  ]);
  await press("S", "e", "e", "m", "Delete", "Space", "Shift", "N", "o", "r", "a");
  await press("Numbers", "1", "Symbols", "=", "ABC");
  await keyboard.choose("Shift", "Caps lock");
  await press("A", "Caps lock", "b");
  await shows("See Nora1=Ab");
  await send();
  expect(phone.errors).toEqual([]);
});

it("switches to numbers and back with the key that has the focus", async () => {
  const { keyboard, shows } = await openMessage();
  for (const name of ["English (US)", "H", "Numbers"]) await keyboard.press(name);
  await keyboard.pressAgain();
  await keyboard.press("i");
  await shows("Hi");
});

it("types the characters behind the at sign for them", async () => {
  const { keyboard, shows } = await openMessage();
  await keyboard.press("@");
  await keyboard.choose("@", "?");
  await keyboard.choose("@", "Space");
  await shows("@? ");
});

it("says that a spoken edit is processed", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  const keyboard = await ScreenReader.of(phone, "keyboard");
  await phone.write("Dinner on Friday at eight.", 10, 16);
  await keyboard.press("Speak to edit");
  await playSpeech(phone, "make it upper case");
  await keyboard.press("Tap again to finish");
  await expect.poll(() => keyboard.announcements()).toEqual(["Thinking"]);
  await expect.poll(() => phone.text()).toBe("Dinner on FRIDAY at eight.");
});

it("deletes a word for them, which a finger does by a swipe", async () => {
  const phone = await openPhone();
  const { user_id } = phone.server.signIn({ email: "demo@talvoran.example" });
  for (const word of ["Quokka", "Zugspitze"]) phone.server.accounts.addWord(user_id, word);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/dictionary"));
  const app = await ScreenReader.of(phone, "main");
  await app.choose("Quokka", "More");
  // The row closes again, and what it had moved aside is back.
  await app.press("Quokka");
  await app.press("Add word");
  await app.press("Cancel");
  await app.choose("Quokka", "More");
  const names = async () => (await app.controls()).map(({ name }) => name);
  await expect.poll(names).toContain("Delete");
  const shown = await names();
  const row = shown.indexOf("Quokka");
  expect(shown.slice(row, row + 3)).toEqual(["Quokka", "Edit", "Delete"]);
  await app.press("Delete");
  await phone.main.getByRole("alertdialog").waitFor();
  expect(await names()).toEqual(["Cancel", "Delete"]);
  // The row has closed by then.
  const buttons = async () => (await app.controls()).filter(({ name }) => name === "Delete");
  await expect.poll(async () => (await buttons()).length).toBe(1);
  await app.press("Delete");
  const words = () => phone.server.accounts.dictionary(user_id).map(({ term }) => term);
  await expect.poll(words).toEqual(["Zugspitze"]);
});

it("tells two ways to type one language apart", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_full", "zh-CN:pinyin_9key");
  const keyboard = await ScreenReader.of(phone, "keyboard");
  const pages = (await keyboard.controls()).filter(({ role }) => role === "tab");
  expect(pages.map(({ name }) => name)).toEqual([
    "Voice",
    "Simplified Chinese (Mainland China), Pinyin - QWERTY",
    "Simplified Chinese (Mainland China), Pinyin - 10 Key",
  ]);
});

it("chooses and deletes by keys alone, which reach nothing behind a window", async () => {
  const phone = await openPhone();
  await fillHistory(phone, [{ refined_text: "Said today.", created_at: Date.now() }]);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  await phone.main.getByText("Said today.").waitFor();
  const { main, page } = phone;
  /** From the window's ground to one of its controls. */
  const goTo = async (role: "button" | "menuitem" | "radio", name: string) => {
    const control = main.getByRole(role, { name, exact: true });
    await control.waitFor();
    for (let controls = 0; controls < 5; controls++) {
      await page.keyboard.press("Tab");
      if (await control.evaluate((each) => each === document.activeElement)) return;
    }
    throw new Error(`No key leads to "${name}".`);
  };
  await main.getByRole("button", { name: "Keep history" }).press("Enter");
  await goTo("radio", "24 hours");
  await page.keyboard.press("Enter");
  await main.getByRole("alertdialog").waitFor();
  await goTo("button", "Delete");
  await page.keyboard.press("Space");
  await main.getByRole("button", { name: "Keep history 24 hours" }).waitFor();
  // Until it has gone, the keys are its own.
  await expect.poll(() => main.getByTestId("backdrop").count()).toBe(0);

  await main.getByRole("button", { name: "More" }).press("Enter");
  await goTo("menuitem", "Delete all");
  await page.keyboard.press("Enter");
  await main.getByRole("alertdialog").waitFor();
  await goTo("button", "Delete all");
  await page.keyboard.press("Enter");
  await main.getByText("No dictations yet").waitFor();
  expect(phone.errors).toEqual([]);
});

it("follows a link within a sentence by a key", async () => {
  const phone = await openPhone({}, { asNew: true });
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.main.getByRole("link", { name: "Privacy Policy" }).press("Enter");
  await phone.page.locator(".web-page iframe").waitFor();
});

it.each([
  {
    text: "Größe",
    keyboard: "de-DE:qwertz",
    keys: ["G", "r", ["o", "ö"], ["s", "ß"], "e"],
  },
  { text: "café", keyboard: "fr-FR:azerty", keys: ["Shift", "c", "a", "f", ["e", "é"]] },
  { text: "かき", keyboard: "ja-JP:kana_12key_flick", keys: ["か", ["か", "き"]] },
])("types $text without a finger", async ({ text, keyboard, keys }) => {
  const phone = await openPhone();
  await phone.showKeyboard(keyboard);
  const screenReader = await ScreenReader.of(phone, "keyboard");
  for (const key of keys) {
    if (typeof key === "string") await screenReader.press(key);
    else await screenReader.choose(...(key as [string, string]));
  }
  await expect.poll(() => phone.text()).toBe(text);
  expect(phone.errors).toEqual([]);
});

it("says the words for what is composed, and which one the space bar selects", async () => {
  const phone = await openPhone();
  await phone.showKeyboard("zh-CN:pinyin_full");
  const keyboard = await ScreenReader.of(phone, "keyboard");
  for (const letter of "nihao") await keyboard.press(letter);
  await expect.poll(async () => (await keyboard.announcements()).at(-1)).toMatch(/^你好, /);
  const selected = phone.keyboard.locator('[role=button][aria-selected="true"]');
  expect(await selected.textContent()).toBe("你好");
  await keyboard.press("Space");
  await expect.poll(() => phone.text()).toBe("你好");
});

it("closes the hint over Android's list of keyboards", async () => {
  const phone = await openPhone({ keyboardEnabled: false });
  const app = await ScreenReader.of(phone, "main");
  await phone.page.evaluate(() => window.phone.show("main"));
  await app.press("Enable Talvoran Keyboard");
  const hint = phone.main.getByText("Enable Talvoran and tap “OK” on the warning.");
  await hint.waitFor();
  await app.press((await hint.textContent()) ?? "");
  await expect.poll(() => hint.count()).toBe(0);
});

it("closes a notice with a button", async () => {
  const phone = await openPhone();
  const noLanguage = { translation_settings: { target_languages: [] } };
  const { user_id } = phone.server.signIn({ email: "demo@talvoran.example" });
  phone.server.accounts.changeUserRecord(user_id, noLanguage);
  await phone.page.evaluate(async (change) => {
    const userInfo = (await window.phone.storage.get("userInfo")) as object;
    await window.phone.storage.set("userInfo", { ...userInfo, ...change });
    await window.phone.restart("keyboard");
  }, noLanguage);
  await phone.write();
  const keyboard = await ScreenReader.of(phone, "keyboard");
  await keyboard.choose("Tap to speak", "Translate");
  const notice = phone.keyboard.getByRole("alert");
  await notice.getByRole("button").waitFor();
  await keyboard.press((await notice.textContent()) ?? "");
  await expect.poll(() => notice.count()).toBe(0);
});
