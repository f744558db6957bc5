import { setTimeout } from "node:timers/promises";
import { expect, it } from "vitest";
import { ONBOARDING_STEP_MAP } from "../src/keyboard-engine/onboardingSteps";
import { fillHistory } from "./fillHistory";
import { openPhone } from "./openPhone";
import { getStableCenter } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF, playSpeech } from "./playSpeech";
import { ScreenReader } from "./ScreenReader";

/** Value of the host app's `returnType` that turns the return key into a "send" key. */
const SEND_RETURN_TYPE = 4;

/** Opens an empty note with a "send" key, and attaches a screen reader to the keyboard. */
async function openNoteWithScreenReader() {
  const phone = await openPhone({
    ...COMPUTER_MICROPHONE_OFF,
    host: { returnType: SEND_RETURN_TYPE },
  });
  await phone.openNote();
  const screenReader = await ScreenReader.attachTo(phone, "keyboard");
  const noteField = phone.page.getByLabel("Note");
  await noteField.evaluate((field: HTMLTextAreaElement) =>
    field.addEventListener("keydown", ({ key }) => field.setAttribute("data-heard", key)),
  );
  const pressSend = async () => {
    await screenReader.press("send");
    return noteField.getAttribute("data-heard");
  };
  return {
    phone,
    screenReader,
    expectText: (text: string) =>
      expect.poll(() => phone.getNoteText(), { timeout: 20_000 }).toBe(text),
    /**
     * Presses "send" until it works, because the key has no effect before the keyboard knows that
     * the field contains text.
     */
    sendMessage: () => expect.poll(pressSend).toBe("Enter"),
  };
}

it("the voice page's buttons are accessible to screen readers", async () => {
  const { phone, screenReader, expectText, sendMessage } = await openNoteWithScreenReader();
  const names = (await screenReader.getControls()).map(({ name }) => name);
  // The controls of the hidden keyboard pages must not be included.
  expect(names).toEqual([
    ...["Talvoran", "Voice", "English (US)"],
    ...["Tap to speak", "send", "Delete", "@"],
  ]);
  await screenReader.press("Tap to speak");
  await playSpeech(phone, "where is the station");
  await screenReader.press("Tap again to finish");
  await expectText("Where is the station?");
  await screenReader.press("Undo");
  await expectText("");
  await screenReader.press("Redo");
  await expectText("Where is the station?");
  await sendMessage();
  await phone.openNote();
  await screenReader.performAction("Tap to speak", "Translate");
  await playSpeech(phone, "where is the station");
  await screenReader.press("Tap again to finish");
  await expectText("Wo ist der Bahnhof?");
  expect(phone.errors).toEqual([]);
});

it("the keys of the English keyboard are accessible to screen readers", async () => {
  const { phone, screenReader, expectText, sendMessage } = await openNoteWithScreenReader();
  const pressAll = async (...names: string[]) => {
    for (const name of names) await screenReader.press(name);
  };
  await pressAll("English (US)");
  await phone.keyboard.getByRole("switch", { name: "Shift", checked: true }).waitFor();
  const keys = (await screenReader.getControls()).filter(({ role }) => role !== "tab");
  expect(keys.map(({ name }) => name)).toEqual([
    ...["Talvoran", ..."QWERTYUIOPASDFGHJKL"],
    ...["Shift", ..."ZXCVBNM", "Delete"],
    ...["Numbers", "Space", "send"],
  ]);
  await pressAll("S", "e", "e", "m", "Delete", "Space", "Shift", "N", "o", "r", "a");
  await pressAll("Numbers", "1", "Symbols", "=", "ABC");
  await screenReader.performAction("Shift", "Caps lock");
  await pressAll("A", "Caps lock", "b");
  await expectText("See Nora1=Ab");
  await sendMessage();
  expect(phone.errors).toEqual([]);
});

it("switching between letters and numbers keeps the screen reader's focus on the pressed key", async () => {
  const { screenReader, expectText } = await openNoteWithScreenReader();
  for (const name of ["English (US)", "H", "Numbers"]) await screenReader.press(name);
  await screenReader.pressFocusedControl();
  await screenReader.press("i");
  await expectText("Hi");
});

it("screen reader users can type the characters in the @ key's long-press popup", async () => {
  const { screenReader, expectText } = await openNoteWithScreenReader();
  await screenReader.press("@");
  await screenReader.performAction("@", "?");
  await screenReader.performAction("@", "Space");
  await expectText("@? ");
});

it("screen readers announce that a rewrite is being processed", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  const screenReader = await ScreenReader.attachTo(phone, "keyboard");
  await phone.openNote("Dinner on Friday at eight.", 10, 16);
  await screenReader.press("Speak to edit");
  await playSpeech(phone, "make it upper case");
  await screenReader.press("Tap again to finish");
  await expect.poll(() => screenReader.getAnnouncements()).toEqual(["Thinking"]);
  await expect.poll(() => phone.getNoteText()).toBe("Dinner on FRIDAY at eight.");
});

it("screen reader users can delete a dictionary word without swiping", async () => {
  const phone = await openPhone();
  const { user_id } = phone.server.signIn({ email: "demo@talvoran.example" });
  for (const word of ["Quokka", "Zugspitze"]) phone.server.accounts.addWord(user_id, word);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/dictionary"));
  const screenReader = await ScreenReader.attachTo(phone, "main");
  await screenReader.performAction("Quokka", "More");
  // Pressing the word closes its row, which makes the "Add word" button available again.
  await screenReader.press("Quokka");
  await screenReader.press("Add word");
  await screenReader.press("Cancel");
  await screenReader.performAction("Quokka", "More");
  const getNames = async () => (await screenReader.getControls()).map(({ name }) => name);
  await expect.poll(getNames).toContain("Delete");
  const visibleNames = await getNames();
  const rowIndex = visibleNames.indexOf("Quokka");
  expect(visibleNames.slice(rowIndex, rowIndex + 3)).toEqual(["Quokka", "Edit", "Delete"]);
  await screenReader.press("Delete");
  await phone.mainApp.getByRole("alertdialog").waitFor();
  expect(await getNames()).toEqual(["Cancel", "Delete"]);
  // Wait until the row has closed, so that the dialog's "Delete" button is the only one.
  const getDeleteButtons = async () =>
    (await screenReader.getControls()).filter(({ name }) => name === "Delete");
  await expect.poll(async () => (await getDeleteButtons()).length).toBe(1);
  await screenReader.press("Delete");
  const getWords = () => phone.server.accounts.getDictionary(user_id).map(({ term }) => term);
  await expect.poll(getWords).toEqual(["Zugspitze"]);
});

it("screen readers read out different names for two input methods of the same language", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("zh-CN:pinyin_full", "zh-CN:pinyin_9key");
  const screenReader = await ScreenReader.attachTo(phone, "keyboard");
  const pageTabs = (await screenReader.getControls()).filter(({ role }) => role === "tab");
  expect(pageTabs.map(({ name }) => name)).toEqual([
    "Voice",
    "Simplified Chinese (Mainland China), Pinyin - QWERTY",
    "Simplified Chinese (Mainland China), Pinyin - 10 Key",
  ]);
});

it("menus and dialogs can be operated with a hardware keyboard", async () => {
  const phone = await openPhone();
  await fillHistory(phone, [{ refined_text: "Said today.", created_at: Date.now() }]);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  await phone.mainApp.getByText("Said today.").waitFor();
  const { mainApp, page } = phone;
  /** Presses Tab until this control in the open menu or dialog has the focus. */
  const focusWithTab = async (role: "button" | "menuitem" | "radio", name: string) => {
    const control = mainApp.getByRole(role, { name, exact: true });
    await control.waitFor();
    for (let tabPresses = 0; tabPresses < 5; tabPresses++) {
      await page.keyboard.press("Tab");
      if (await control.evaluate((element) => element === document.activeElement)) return;
    }
    throw new Error(`The Tab key does not reach "${name}".`);
  };
  await mainApp.getByRole("button", { name: "Keep history" }).press("Enter");
  await focusWithTab("radio", "24 hours");
  await page.keyboard.press("Enter");
  await mainApp.getByRole("alertdialog").waitFor();
  await focusWithTab("button", "Delete");
  await page.keyboard.press("Space");
  await mainApp.getByRole("button", { name: "Keep history 24 hours" }).waitFor();
  // Wait until the dialog has closed, because it keeps the focus until then.
  await expect.poll(() => mainApp.getByTestId("backdrop").count()).toBe(0);

  await mainApp.getByRole("button", { name: "More" }).press("Enter");
  await focusWithTab("menuitem", "Delete all");
  await page.keyboard.press("Enter");
  await mainApp.getByRole("alertdialog").waitFor();
  await focusWithTab("button", "Delete all");
  await page.keyboard.press("Enter");
  await mainApp.getByText("No dictations yet").waitFor();
  expect(phone.errors).toEqual([]);
});

it("pressing Enter on a focused link within a sentence opens the link", async () => {
  const phone = await openPhone({}, { asNew: true });
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.mainApp.getByRole("link", { name: "Privacy Policy" }).press("Enter");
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
])("screen reader users can type $text", async ({ text, keyboard, keys }) => {
  const phone = await openPhone();
  await phone.openInputMethods(keyboard);
  const screenReader = await ScreenReader.attachTo(phone, "keyboard");
  for (const key of keys) {
    if (typeof key === "string") await screenReader.press(key);
    else await screenReader.performAction(...(key as [string, string]));
  }
  await expect.poll(() => phone.getNoteText()).toBe(text);
  expect(phone.errors).toEqual([]);
});

it("screen readers announce the candidates and which one the space bar selects", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("zh-CN:pinyin_full");
  const screenReader = await ScreenReader.attachTo(phone, "keyboard");
  for (const letter of "nihao") await screenReader.press(letter);
  await expect.poll(async () => (await screenReader.getAnnouncements()).at(-1)).toMatch(/^你好, /);
  const selectedCandidate = phone.keyboard.locator('[role=button][aria-selected="true"]');
  expect(await selectedCandidate.textContent()).toBe("你好");
  await screenReader.press("Space");
  await expect.poll(() => phone.getNoteText()).toBe("你好");
});

it("screen reader users can close the hint that covers Android's keyboard settings", async () => {
  const phone = await openPhone({ keyboardEnabled: false });
  const screenReader = await ScreenReader.attachTo(phone, "main");
  await phone.page.evaluate(() => window.phone.show("main"));
  await screenReader.press("Enable Talvoran Keyboard");
  const hint = phone.mainApp.getByText("Enable Talvoran and tap “OK” on the warning.");
  await hint.waitFor();
  await screenReader.press((await hint.textContent()) ?? "");
  await expect.poll(() => hint.count()).toBe(0);
});

it("screen reader users can close a notice that has a button", async () => {
  const phone = await openPhone();
  const noLanguage = { translation_settings: { target_languages: [] } };
  const { user_id } = phone.server.signIn({ email: "demo@talvoran.example" });
  phone.server.accounts.updateUserRecord(user_id, noLanguage);
  await phone.page.evaluate(async (change) => {
    const userInfo = (await window.phone.storage.get("userInfo")) as object;
    await window.phone.storage.set("userInfo", { ...userInfo, ...change });
    await window.phone.restart("keyboard");
  }, noLanguage);
  await phone.openNote();
  const screenReader = await ScreenReader.attachTo(phone, "keyboard");
  await screenReader.performAction("Tap to speak", "Translate");
  const notice = phone.keyboard.getByRole("alert");
  await notice.getByRole("button").waitFor();
  await screenReader.press((await notice.textContent()) ?? "");
  await expect.poll(() => notice.count()).toBe(0);
});

it("while an onboarding card covers the keyboard, screen readers can reach only the card's button", async () => {
  const phone = await openPhone();
  await expect
    .poll(() => phone.page.evaluate(() => JSON.stringify(window.phone.log())))
    .toContain("onAppOnboardingStateUpdate");
  await phone.page.evaluate(() => window.phone.storage.set("appOnboardingState", {}));
  await phone.openNote();
  const screenReader = await ScreenReader.attachTo(phone, "keyboard");
  const confirmCard = async (text: string) => {
    await phone.keyboard.getByRole("alert").filter({ hasText: text }).waitFor();
    expect((await screenReader.getControls()).map(({ name }) => name)).toEqual(["Got it"]);
    await screenReader.press("Got it");
  };
  await confirmCard("Swipe to switch keyboards");
  await screenReader.press("English (US)");
  await confirmCard("You can add or remove keyboards");
  await screenReader.press("H");
  await expect.poll(() => phone.getNoteText()).toBe("H");
});

it("screen readers announce a screen's title when the user opens the screen or returns to it", async () => {
  const phone = await openPhone();
  await phone.page.evaluate(() => window.phone.open("talvoran://main/account"));
  const screenReader = await ScreenReader.attachTo(phone, "main");
  const getLastAnnouncement = async () => (await screenReader.getAnnouncements()).at(-1);
  await screenReader.press("Dictionary");
  await screenReader.press("Account");
  for (const [control, title] of [
    ["Settings", "Settings"],
    ["Interface language", "Interface language"],
    ["Back", "Settings"],
    ["Back", "Account"],
    ["demo@talvoran.example", "Account settings"],
    ["Sign out", "Sign out of Talvoran?"],
    ["Sign out", "Welcome to\nTalvoran"],
  ] as const) {
    const getNames = async () => (await screenReader.getControls()).map(({ name }) => name);
    // Compare only the beginning, because a row's name also contains its current value.
    await expect.poll(getNames).toContainEqual(expect.stringContaining(control));
    const names = await getNames();
    await screenReader.press(names.find((name) => name.startsWith(control)) ?? control);
    await expect.poll(getLastAnnouncement).toBe(title);
  }
  // Switching tabs must not announce a title, because the focus stays on the tab bar.
  expect(await screenReader.getAnnouncements()).not.toContain("Dictionary");
});

it('screen readers announce "Audio was silent" when a dictation returns no text', async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote();
  const screenReader = await ScreenReader.attachTo(phone, "keyboard");
  await screenReader.press("Tap to speak");
  await phone.keyboard.getByLabel("Tap again to finish").waitFor();
  // Wait, because shorter recordings are silently discarded.
  await setTimeout(1500);
  await screenReader.press("Tap again to finish");
  await phone.keyboard.getByRole("alert").getByText("Audio was silent").waitFor();
});

it("screen reader users can complete the onboarding's translation exercise without a long press", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  const textField = await phone.openMainAppTextField();
  await phone.page.evaluate(
    (progress) => window.phone.storage.set("appOnboardingState", progress),
    { currentOnboardingStep: ONBOARDING_STEP_MAP.TRANSLATE },
  );
  await phone.tap(await getStableCenter(textField));
  await phone.keyboard.getByTestId("translation-tip").waitFor();
  const screenReader = await ScreenReader.attachTo(phone, "keyboard");
  await screenReader.press("Tap to speak");
  await playSpeech(phone, "where is the station");
  await phone.keyboard.getByText("Translating to").waitFor();
});

it('the accessibility action "expand" opens menus and the full candidate list', async () => {
  const phone = await openPhone();
  await fillHistory(phone, [{ refined_text: "Said today.", created_at: Date.now() }]);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  const mainAppReader = await ScreenReader.attachTo(phone, "main");
  await mainAppReader.performAction("More", "expand");
  await phone.mainApp.getByRole("menuitem", { name: "Delete all" }).waitFor();

  await phone.openInputMethods("zh-CN:pinyin_full");
  const keyboardReader = await ScreenReader.attachTo(phone, "keyboard");
  for (const letter of "ni") await keyboardReader.press(letter);
  await keyboardReader.performAction("More", "expand");
  await keyboardReader.performAction("More", "collapse");
  await keyboardReader.performAction("More", "expand");
});

it("toasts stay visible for longer while a screen reader is on", async () => {
  const phone = await openPhone();
  await fillHistory(phone, [{ refined_text: "Said today.", created_at: Date.now() }]);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  await ScreenReader.attachTo(phone, "main");
  await phone.mainApp.getByRole("button", { name: "Said today." }).press("Enter");
  const toast = phone.mainApp.getByText("Copied");
  await toast.waitFor();
  await setTimeout(4000);
  expect(await toast.count()).toBe(1);
});

it("a history row's swipe actions can be reached with a hardware keyboard", async () => {
  const phone = await openPhone();
  await fillHistory(phone, [{ refined_text: "Said today.", created_at: Date.now() }]);
  await phone.page.evaluate(() => window.phone.open("talvoran://main/history"));
  await phone.mainApp.getByRole("button", { name: "Said today." }).focus();
  await phone.page.keyboard.press("Tab");
  await phone.page.keyboard.press("Enter");
  await phone.mainApp.getByRole("button", { name: "Feedback" }).press("Enter");
  await phone.mainApp.getByRole("textbox").waitFor();
});

it("Japanese keys that show several symbols have labels that screen readers can read aloud", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("ja-JP:kana_12key_flick");
  const screenReader = await ScreenReader.attachTo(phone, "keyboard");
  await screenReader.press("か");
  await screenReader.press("小");
  await expect.poll(() => phone.getNoteText()).toBe("が");
  await screenReader.press("、");
  await expect.poll(() => phone.getNoteText()).toBe("が、");
});
