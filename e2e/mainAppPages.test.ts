import { mkdirSync } from "node:fs";
import { expect, it } from "vitest";
import { openPhone } from "./openPhone";

import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { TEST_PAGES_BUILD_FOLDER } from "./testPages/build";

const SCREENSHOT_FOLDER = ".build/pictures";

/**
 * Opens a test page in the main app. "Settings" opens the page with the overlays, and "Debug" opens
 * the component gallery.
 */
async function openTestPage(name: "Settings" | "Debug") {
  const phone = await openPhone({}, { webBuildFolder: TEST_PAGES_BUILD_FOLDER });
  await phone.page.evaluate(() => window.phone.show("main"));
  await goToTestPage(phone, name);
  return phone;
}

const goToTestPage = (phone: PhoneInBrowser, name: "Settings" | "Debug") =>
  phone.mainApp.locator("body").evaluate((_, name) => window.testApi.openPage(name), name);

it("the back button closes the keyboard, overlays and screens one at a time", async () => {
  const phone = await openTestPage("Settings");
  const findText = (text: string) => phone.mainApp.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(findText(text)));
  const goBack = () => phone.page.getByLabel("Back").click();
  const getForegroundApp = () => phone.page.locator(".phone").getAttribute("data-front");
  const waitUntilRemoved = (text: string) => findText(text).waitFor({ state: "detached" });

  await tap("Next page");
  await findText("Privacy policy").waitFor();
  await goBack();
  await waitUntilRemoved("Privacy policy");

  await tap("Sheet");
  await findText("Plum").waitFor();
  await goBack();
  await waitUntilRemoved("Plum");
  await tap("Sheet");
  await phone.drag(await getStableCenter(phone.mainApp.getByTestId("sheet-indicator")), {
    x: 0,
    y: 200,
  });
  await waitUntilRemoved("Plum");
  await findText("Next page").waitFor();

  // While the keyboard is open, a dialog must appear above it.
  await phone.tap(await getStableCenter(phone.mainApp.getByPlaceholder("A note")));
  await phone.waitForAnimations(".keyboard");
  await tap("Dialog");
  await findText("This cannot be undone.").waitFor();
  const confirmCenter = await getStableCenter(findText("Confirm"));
  const keyboardBounds = await phone.page.locator(".keyboard").boundingBox();
  expect(confirmCenter.y).toBeLessThan(keyboardBounds?.y ?? 0);
  await goBack();
  await expect.poll(() => phone.page.locator(".keyboard").getAttribute("data-shown")).toBe("false");
  await goBack();
  await waitUntilRemoved("This cannot be undone.");
  await goBack();
  await waitUntilRemoved("Next page");
  expect(await getForegroundApp()).toBe("main");
  await goBack();
  await expect.poll(getForegroundApp).toBe("home");
  expect(phone.errors).toEqual([]);
});

it("double-tapping a menu item or dialog button performs its action only once", async () => {
  const phone = await openTestPage("Settings");
  const findText = (text: string) => phone.mainApp.getByText(text, { exact: true }).last();
  const choices = phone.mainApp.getByTestId("chosen");
  const tapTwice = async (text: string, element = findText(text)) => {
    const center = await getStableCenter(element);
    await phone.tap(center);
    await phone.tap(center);
  };
  await phone.tap(await getStableCenter(findText("Sheet")));
  await phone.waitForAnimations(".phone");
  await tapTwice("Plum");
  await findText("Which fruit?").waitFor({ state: "detached" });
  await phone.tap(await getStableCenter(findText("Menu")));
  await tapTwice("Pear");
  await phone.mainApp.getByRole("menu").waitFor({ state: "detached" });
  expect(await choices.textContent()).toBe("Plum Pear");

  // When the first dialog's action completes, the second dialog must stay open.
  await phone.tap(await getStableCenter(findText("Dialog")));
  await tapTwice("Confirm", phone.mainApp.getByRole("alertdialog").getByText("Confirm"));
  await phone.tap(await getStableCenter(findText("Cancel")));
  await findText("Eat the apple?").waitFor({ state: "detached" });
  await phone.tap(await getStableCenter(findText("Dialog")));
  await getStableCenter(findText("Cancel"));
  await phone.mainApp.locator("body").evaluate(() => window.testApi.finishConfirmation());
  await phone.page.waitForTimeout(500);
  expect(await findText("Eat the apple?").isVisible()).toBe(true);
  expect(await choices.textContent()).toBe("Plum Pear eaten");
});

it("a screen can block the back button, but not a navigation reset", async () => {
  const phone = await openTestPage("Settings");
  const noteField = phone.mainApp.getByPlaceholder("A note");
  await noteField.fill("Buy fruit");
  const getRouteNames = () =>
    phone.mainApp
      .locator("body")
      .evaluate(() => window.testApi.navigationRef.getRootState()?.routes.map(({ name }) => name));
  await phone.tap(await getStableCenter(phone.mainApp.getByTestId("back").last()));
  await expect.poll(() => noteField.inputValue()).toBe("");
  expect(await getRouteNames()).toEqual(["Init", "Main", "Settings"]);

  await noteField.fill("Buy fruit");
  await phone.tap(await getStableCenter(phone.mainApp.getByText("Sheet", { exact: true })));
  const sheet = phone.mainApp.getByText("Which fruit?");
  await sheet.waitFor();
  await phone.mainApp
    .locator("body")
    .evaluate(() => window.testApi.navigationRef.resetRoot({ routes: [{ name: "Init" }] }));
  await expect.poll(getRouteNames).toEqual(["Init", "Main"]);
  await sheet.waitFor({ state: "detached" });
});

it("shows only the latest sheet and loading indicator if many are opened in quick succession", async () => {
  const phone = await openTestPage("Settings");
  await phone.mainApp.locator("body").evaluate(() => {
    const { GlobalActionSheet, GlobalFeedback } = window.testApi;
    for (let count = 1; count <= 50; count++) {
      GlobalActionSheet.showTitle({ title: `Sheet ${count}` });
      GlobalFeedback.loading(`Box ${count}`);
      if (count % 7 === 0) GlobalActionSheet.close();
      if (count % 11 === 0) GlobalFeedback.close();
    }
  });
  await phone.mainApp.getByText("Sheet 50").waitFor();
  await phone.mainApp.getByText("Box 50").waitFor();
  expect(await phone.mainApp.getByText(/^(Sheet|Box) \d+$/).count()).toBe(2);
  await phone.mainApp.locator("body").evaluate(() => {
    window.testApi.GlobalActionSheet.close();
    window.testApi.GlobalFeedback.close();
  });
  await expect.poll(() => phone.mainApp.getByText(/^(Sheet|Box) \d+$/).count()).toBe(0);
});

it("tapping or dragging a switch toggles it, but scrolling the page doesn't", async () => {
  const phone = await openTestPage("Debug");
  const switchElement = phone.mainApp.getByTestId("switch");
  const getSwitchState = () => switchElement.getAttribute("aria-checked");
  const dragSwitch = async (x: number, y: number) =>
    phone.drag(await getStableCenter(switchElement), { x, y });
  await switchElement.evaluate((element) => element.scrollIntoView({ block: "center" }));
  // The switch is already on, so dragging it to the right must not change it. The vertical drag
  // only scrolls the page.
  await dragSwitch(30, 0);
  await dragSwitch(0, -200);
  expect(await getSwitchState()).toBe("true");
  await phone.tap(await getStableCenter(switchElement));
  await expect.poll(getSwitchState).toBe("false");
  // Retry the drag, because the switch ignores touches until its animation has ended.
  const dragToOn = async () => {
    await dragSwitch(30, 0);
    return getSwitchState();
  };
  await expect.poll(dragToOn).toBe("true");
  // Screen readers and hardware keyboards toggle the switch without touch events.
  const clickToTurnOff = async () => {
    await switchElement.dispatchEvent("click", { detail: 0 });
    return getSwitchState();
  };
  await expect.poll(clickToTurnOff).toBe("false");
  const pressToTurnOn = async () => {
    await switchElement.press("Space");
    return getSwitchState();
  };
  await expect.poll(pressToTurnOn).toBe("true");
});

it("all controls in the component gallery fit on screens from 320 to 400 points wide", async () => {
  const phone = await openPhone(
    { screen: { height: 7000 } },
    { webBuildFolder: TEST_PAGES_BUILD_FOLDER },
  );
  await phone.page.setViewportSize({ width: 1000, height: 7100 });
  mkdirSync(SCREENSHOT_FOLDER, { recursive: true });
  for (const width of [320, 360, 400]) {
    await phone.page.evaluate((width) => window.phone.set({ screen: { width } }), width);
    // Reload the apps, because they read the screen size only at startup.
    await phone.page.reload();
    await phone.page.evaluate(() => window.phone.ready);
    await phone.page.evaluate(() => window.phone.show("main"));
    await goToTestPage(phone, "Debug");
    await phone.mainApp.getByText("YouTube").waitFor();
    await phone.waitForAnimations(".phone");
    await expect.poll(() => findOverflowingTexts(phone, width)).toEqual([]);
    const path = `${SCREENSHOT_FOLDER}/component-gallery-${width}.png`;
    await phone.page.locator(".screen").screenshot({ path });
  }
  expect(phone.errors).toEqual([]);
});

/** Returns the text of each element that extends beyond the left or right edge of the screen. */
const findOverflowingTexts = (phone: PhoneInBrowser, width: number) =>
  phone.mainApp.locator("body").evaluate(
    (body, width) =>
      [...body.querySelectorAll("[role=button], [role=heading], [dir=auto], svg")]
        .filter((element) => {
          const { left, right } = element.getBoundingClientRect();
          return left < 0 || right > width;
        })
        .map((element) => element.textContent),
    width,
  );

it('tapping anywhere in the "Haptic feedback" row toggles the setting', async () => {
  const phone = await openPhone();
  const { mainApp } = phone;
  await phone.page.evaluate(() => window.phone.show("main"));
  for (const text of ["Account", "Settings"]) {
    await phone.tap(await getStableCenter(mainApp.getByText(text, { exact: true }).last()));
  }
  const switchRow = mainApp.getByRole("switch", { name: "Haptic feedback" });
  const getSwitchState = () => switchRow.getAttribute("aria-checked");
  const initialState = await getSwitchState();
  const titleCenter = await getStableCenter(mainApp.getByText("Haptic feedback"));
  const { x, width } = (await switchRow.boundingBox()) ?? { x: 0, width: 0 };
  // Tap the switch first, then the row's title.
  await phone.tap({ x: x + width - 40, y: titleCenter.y });
  await expect.poll(getSwitchState).not.toBe(initialState);
  await phone.tap(titleCenter);
  await expect.poll(getSwitchState).toBe(initialState);
});
