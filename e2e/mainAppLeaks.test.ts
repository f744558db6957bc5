import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import type { PhoneInBrowser } from "./PhoneInBrowser";
import { TEST_PAGES_BUILD_FOLDER } from "./testPages/build";
import { trackLeaks } from "./trackLeaks";

const MEASURED_ROUNDS = 100;
const WARM_UP_ROUNDS = 20;

/**
 * In each round, shows a toast, and opens and closes a screen, an action sheet, a loading
 * indicator, a dialog and a menu, without waiting for their animations.
 */
const openEachOverlay = (phone: PhoneInBrowser, rounds: number) =>
  phone.mainApp.locator("body").evaluate(async (body, rounds) => {
    const { navigationRef, GlobalActionSheet, GlobalFeedback, GlobalToast } = window.testApi;
    const waitForFrame = () => new Promise(requestAnimationFrame);
    const findControl = (name: string) =>
      [...body.querySelectorAll<HTMLElement>("[role=button], [role=menuitem]")].findLast(
        // Skip the controls of closing overlays, because they no longer respond.
        (control) => control.textContent === name && !control.closest("[aria-hidden=true]"),
      );
    const pressControl = async (name: string) => {
      while (!findControl(name)) await waitForFrame();
      findControl(name)?.click();
    };
    for (let round = 0; round < rounds; round++) {
      navigationRef.navigate("About");
      await waitForFrame();
      navigationRef.goBack();
      GlobalActionSheet.showTitle({ title: `Sheet ${round}` });
      GlobalFeedback.loading();
      GlobalToast.success("Saved", { id: "saved" });
      await waitForFrame();
      GlobalFeedback.close();
      GlobalActionSheet.close();
      await pressControl("Dialog");
      await pressControl("Cancel");
      await pressControl("Menu");
      await pressControl("Pear");
    }
    GlobalToast.closeAll();
  }, rounds);

it("closing screens and overlays releases their timers, views and memory", {
  timeout: 600_000,
}, async () => {
  const phone = await openPhone({}, { webBuildFolder: TEST_PAGES_BUILD_FOLDER });
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.mainApp.locator("body").evaluate(() => window.testApi.openPage("Settings"));
  const measure = await trackLeaks(phone, "main");
  await openEachOverlay(phone, WARM_UP_ROUNDS);
  const before = await measure();
  await openEachOverlay(phone, MEASURED_ROUNDS);
  const after = await measure();
  expect(after.timers).toBeLessThanOrEqual(before.timers);
  // Tolerate a small difference, because the browser itself retains a varying number of objects.
  expect(after.views - before.views).toBeLessThan(MEASURED_ROUNDS / 4);
  expect(after.listeners - before.listeners).toBeLessThan(MEASURED_ROUNDS / 4);
  expect(after.kilobytes - before.kilobytes).toBeLessThan(MEASURED_ROUNDS);
  const choices = await phone.mainApp.getByTestId("chosen").textContent();
  expect(choices?.split(" ")).toHaveLength(MEASURED_ROUNDS + WARM_UP_ROUNDS);
  expect(phone.errors).toEqual([]);
});
