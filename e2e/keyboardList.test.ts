import { expect, it } from "vitest";
import { createKeyboardSettings } from "../phone/process/createKeyboardSettings";
import { openPhone } from "./openPhone";
import { getCenter, getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { ScreenReader } from "./ScreenReader";

/**
 * Reopens the keyboard, so that it reloads the list of keyboards, and returns the labels of its
 * page tabs.
 */
async function getPageLabels(phone: PhoneInBrowser): Promise<string[]> {
  await phone.page.evaluate(() => window.phone.keyboard.hide());
  await phone.openNote();
  return phone.keyboard.getByRole("tab").allTextContents();
}

it("editing the keyboard list in the main app updates the keyboard's pages", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("zh-CN:pinyin_full");
  await phone.page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
  const findText = (text: string) => phone.mainApp.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(findText(text)));
  const getCenterByTestId = async (id: string) => getStableCenter(phone.mainApp.getByTestId(id));
  const getEnabledKeyboards = async () => {
    const { enabled_keyboards } = (await phone.page.evaluate(() =>
      window.phone.storage.get("clientSettings.keyboard_settings"),
    )) as { enabled_keyboards: { id: string }[] };
    return enabled_keyboards.map(({ id }) => id.replace("ime:", ""));
  };
  const addKeyboard = async (language: string) => {
    await tap("Add new keyboard");
    await tap(language);
  };

  await addKeyboard("български");
  await addKeyboard("Deutsch");
  await expect
    .poll(getEnabledKeyboards)
    .toEqual(["voice", "zh-CN:pinyin_full", "bg:standard", "de-DE:qwertz"]);

  const handleCenter = await getCenterByTestId("drag-ime:de-DE:qwertz");
  await phone.touchDown(handleCenter);
  const draggedRow = phone.mainApp.getByTestId("ime:de-DE:qwertz");
  // Wait for the row's shadow, which shows that the drag has started.
  await expect
    .poll(() => draggedRow.evaluate((row) => getComputedStyle(row).boxShadow))
    .not.toBe("none");
  for (let distance = 0; distance <= 300; distance += 20)
    await phone.touchMove({ x: handleCenter.x, y: handleCenter.y - distance });
  await phone.touchUp();
  await expect
    .poll(getEnabledKeyboards)
    .toEqual(["de-DE:qwertz", "voice", "zh-CN:pinyin_full", "bg:standard"]);

  await tap("Pinyin - QWERTY");
  await tap("Pinyin - 10 Key");
  await phone.tap(await getCenterByTestId("add-variant"));
  // Wait until the list of variants has closed, because it covers the screen.
  await phone.mainApp.getByTestId("add-variant").waitFor({ state: "detached" });
  await phone.drag(await getCenterByTestId("ime:bg:standard"), { x: -120, y: 0 });
  await tap("Delete");
  await expect.poll(getEnabledKeyboards).toEqual(["de-DE:qwertz", "voice", "zh-CN:pinyin_9key"]);

  await phone.openNote();
  const labels = ["DE", "", "拼"];
  for (const [index, label] of labels.entries()) {
    const page = phone.keyboard.getByTestId(`page-${index}`);
    await expect.poll(() => page.textContent()).toBe(label);
  }
  expect(phone.errors).toEqual([]);
});

it("the Back button returns from a language's variants to the list of languages", async () => {
  const phone = await openPhone();
  const { page, mainApp } = phone;
  const title = mainApp.getByRole("heading", { name: "Add new keyboard" });
  await page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
  await phone.tap(await getStableCenter(mainApp.getByText("Add new keyboard").last()));
  await title.waitFor();
  const language = mainApp.getByText("Simplified Chinese (Mainland China)");
  await language.scrollIntoViewIfNeeded();
  await phone.tap(await getStableCenter(language));
  await mainApp.getByTestId("add-variant").waitFor();
  await page.getByLabel("Back", { exact: true }).click();
  await title.waitFor();
  await page.getByLabel("Back", { exact: true }).click();
  await title.waitFor({ state: "detached" });
});

it("the keyboard list can be reordered with the Enter key or with accessibility actions", async () => {
  const phone = await openPhone();
  await phone.openInputMethods("de-DE:qwertz", "zh-CN:pinyin_full");
  await phone.page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
  const handle = phone.mainApp.getByRole("slider", { name: "German" });
  const getPosition = () => handle.getAttribute("aria-valuetext");
  await expect.poll(getPosition).toBe("2");
  await handle.press("Enter");
  await expect.poll(getPosition).toBe("1");
  // At the first position, Enter moves a keyboard to the end of the list.
  await phone.page.keyboard.press("Enter");
  await expect.poll(getPosition).toBe("3");
  const screenReader = await ScreenReader.attachTo(phone, "main");
  await screenReader.performAction("German", "increment");
  await expect.poll(getPosition).toBe("2");
  await screenReader.performAction("German", "decrement");
  await expect.poll(getPosition).toBe("3");
  // Poll the labels, because the last change may not be stored yet.
  await expect.poll(() => getPageLabels(phone)).toEqual(["", "拼", "DE"]);
  expect(phone.errors).toEqual([]);
});

it("scrolling the keyboard list closes a row that was swiped open", async () => {
  const phone = await openPhone();
  const { accounts } = phone.server;
  const userId = accounts.findIdByEmail("demo@talvoran.example") ?? "";
  const locales = "en-US es-ES es-MX pt-PT pt-BR nl-NL sv-SE pl-PL tr-TR it-IT id-ID ms-MY";
  const keyboardIds = locales.split(" ").map((locale) => `${locale}:qwerty`);
  accounts.setKeyboardSettings(userId, createKeyboardSettings(keyboardIds));
  await phone.page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
  const row = phone.mainApp.getByTestId(`ime:${keyboardIds[2]}`);
  await phone.drag(await getStableCenter(row), { x: -120, y: 0 });
  const deleteButton = phone.mainApp.getByText("Delete", { exact: true });
  await deleteButton.waitFor();
  await phone.drag(await getStableCenter(phone.mainApp.getByTestId(`ime:${keyboardIds[6]}`)), {
    x: 0,
    y: -200,
  });
  await deleteButton.waitFor({ state: "detached" });
});

it("double-tapping a keyboard's minus button reveals the Delete button without hiding it again", async () => {
  const phone = await openPhone();
  await phone.page.evaluate(() => window.phone.open("talvoran://keyboard-settings"));
  await phone.tap(await getStableCenter(phone.mainApp.getByText("Edit", { exact: true })));
  const minusButtonCenter = await getStableCenter(
    phone.mainApp.getByRole("button", { name: "Delete" }),
  );
  await phone.tap(minusButtonCenter);
  await phone.tap(minusButtonCenter);
  const deleteButton = phone.mainApp.getByText("Delete", { exact: true });
  const { x } = await getStableCenter(deleteButton);
  expect(x).toBeGreaterThan(minusButtonCenter.x);
  // The row must not jump when the user starts to drag it.
  const dragHandle = phone.mainApp.getByTestId(/drag-ime/);
  const handleCenter = await getStableCenter(dragHandle);
  await phone.touchDown(minusButtonCenter);
  await phone.touchMove({ x: minusButtonCenter.x + 12, y: minusButtonCenter.y });
  expect((await getCenter(dragHandle)).x - handleCenter.x).toBeLessThan(30);
  await phone.touchUp();
  // Wait long enough that the next tap doesn't count as part of a double tap.
  await phone.page.waitForTimeout(450);
  await phone.tap(minusButtonCenter);
  await deleteButton.waitFor({ state: "detached" });
});

it("updates the keyboard's pages after the keyboard list has been changed on another device", async () => {
  const phone = await openPhone();
  const { accounts } = phone.server;
  const getLabels = () => getPageLabels(phone);
  expect(await getLabels()).toEqual(["", "EN"]);

  const userId = accounts.findIdByEmail("demo@talvoran.example") ?? "";
  accounts.setKeyboardSettings(userId, createKeyboardSettings(["de-DE:qwertz", "fr-FR:azerty"]));
  const openAccountSettings = () => window.phone.open("talvoran://account-settings");
  // Bring the main app to the foreground, so that it loads the keyboard settings. Retry, because
  // the first request may have been sent before the change.
  const getLabelsAfterRefresh = async () => {
    await phone.page.evaluate(openAccountSettings);
    return getLabels();
  };
  await expect.poll(getLabelsAfterRefresh).toEqual(["", "DE", "FR"]);

  await phone.page.evaluate(openAccountSettings);
  const signOutButton = phone.mainApp.getByRole("button", { name: "Sign out", exact: true }).last();
  await phone.tap(await getStableCenter(signOutButton));
  await phone.mainApp.getByRole("heading", { name: "Sign out" }).waitFor();
  await phone.tap(await getStableCenter(signOutButton));
  await phone.mainApp.getByRole("button", { name: "Continue with email" }).last().waitFor();
  await expect.poll(getLabels).toEqual([""]);
  await phone.tap(await getCenter(phone.keyboard.getByTestId("add-keyboard")));
  await phone.page.locator(".phone[data-front=main]").waitFor();
  expect(phone.errors).toEqual([]);
});
