import { expect, it } from "vitest";
import { CONTACT_SHEET_FOLDER } from "./contactSheet/build";

import { trackLeaks } from "./leaks";
import type { PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";

const ROUNDS = 100;
const WARMING = 20;

/** Through a page, a sheet, a box, a toast, a dialog and a menu, without waiting for any of them. */
const goRound = (phone: PhoneInBrowser, rounds: number) =>
  phone.main.locator("body").evaluate(async (body, rounds) => {
    const { navigationRef, GlobalActionSheet, GlobalFeedback, GlobalToast } = window.app;
    const picture = () => new Promise(requestAnimationFrame);
    const find = (name: string) =>
      [...body.querySelectorAll<HTMLElement>("[role=button], [role=menuitem]")].findLast(
        // What is leaving can't be pressed any more.
        (control) => control.textContent === name && !control.closest("[aria-hidden=true]"),
      );
    const press = async (name: string) => {
      while (!find(name)) await picture();
      find(name)?.click();
    };
    for (let round = 0; round < rounds; round++) {
      navigationRef.navigate("About");
      await picture();
      navigationRef.goBack();
      GlobalActionSheet.showTitle({ title: `Sheet ${round}` });
      GlobalFeedback.loading();
      GlobalToast.success("Saved", { id: "saved" });
      await picture();
      GlobalFeedback.close();
      GlobalActionSheet.close();
      await press("Dialog");
      await press("Cancel");
      await press("Menu");
      await press("Pear");
    }
    GlobalToast.closeAll();
  }, rounds);

it("leaves nothing behind, however often one goes round", { timeout: 600_000 }, async () => {
  const phone = await openPhone({}, { webFolder: CONTACT_SHEET_FOLDER });
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.main.locator("body").evaluate(() => window.app.open("Settings"));
  const measure = await trackLeaks(phone, "main");
  await goRound(phone, WARMING);
  const before = await measure();
  await goRound(phone, ROUNDS);
  const after = await measure();
  expect(after.timers).toBeLessThanOrEqual(before.timers);
  // The browser itself keeps a little, and not always the same.
  expect(after.views - before.views).toBeLessThan(ROUNDS / 4);
  expect(after.listeners - before.listeners).toBeLessThan(ROUNDS / 4);
  expect(after.kilobytes - before.kilobytes).toBeLessThan(ROUNDS);
  const chosen = await phone.main.getByTestId("chosen").textContent();
  expect(chosen?.split(" ")).toHaveLength(ROUNDS + WARMING);
  expect(phone.errors).toEqual([]);
});
