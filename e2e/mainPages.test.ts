import { mkdirSync } from "node:fs";
import { expect, it } from "vitest";
import { CONTACT_SHEET_FOLDER } from "./contactSheet/build";

import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";

const PICTURES = ".build/pictures";

/** The main app in front, on one of the tests' own pages. */
async function openPage(name: "Settings" | "Debug") {
  const phone = await openPhone({}, { webFolder: CONTACT_SHEET_FOLDER });
  await phone.page.evaluate(() => window.phone.show("main"));
  await go(phone, name);
  return phone;
}

const go = (phone: PhoneInBrowser, name: "Settings" | "Debug") =>
  phone.main.locator("body").evaluate((_, name) => window.app.open(name), name);

it("goes in and out, and back takes away one thing at a time", async () => {
  const phone = await openPage("Settings");
  const seen = (text: string) => phone.main.getByText(text, { exact: true }).last();
  const tap = async (text: string) => phone.tap(await getStableCenter(seen(text)));
  const back = () => phone.page.getByLabel("Back").click();
  const front = () => phone.page.locator(".phone").getAttribute("data-front");
  const gone = (text: string) => seen(text).waitFor({ state: "detached" });

  await tap("Next page");
  await seen("Privacy policy").waitFor();
  await back();
  await gone("Privacy policy");

  await tap("Sheet");
  await seen("Plum").waitFor();
  await back();
  await gone("Plum");
  await tap("Sheet");
  await phone.pull(await getStableCenter(phone.main.getByTestId("sheet-indicator")), {
    x: 0,
    y: 200,
  });
  await gone("Plum");
  await seen("Next page").waitFor();

  // Over a page whose field is written in, the dialog stands above the keyboard.
  await phone.tap(await getStableCenter(phone.main.getByPlaceholder("A note")));
  await phone.settled(".keyboard");
  await tap("Dialog");
  await seen("Nobody can bring it back.").waitFor();
  const confirm = await getStableCenter(seen("Confirm"));
  const keyboard = await phone.page.locator(".keyboard").boundingBox();
  expect(confirm.y).toBeLessThan(keyboard?.y ?? 0);
  await back();
  await expect.poll(() => phone.page.locator(".keyboard").getAttribute("data-shown")).toBe("false");
  await back();
  await gone("Nobody can bring it back.");
  await back();
  await gone("Next page");
  expect(await front()).toBe("main");
  await back();
  await expect.poll(front).toBe("home");
  expect(phone.errors).toEqual([]);
});

it("does once what a quick finger asks for twice", async () => {
  const phone = await openPage("Settings");
  const seen = (text: string) => phone.main.getByText(text, { exact: true }).last();
  const chosen = phone.main.getByTestId("chosen");
  const tapTwice = async (text: string, drawn = seen(text)) => {
    const place = await getStableCenter(drawn);
    await phone.tap(place);
    await phone.tap(place);
  };
  await phone.tap(await getStableCenter(seen("Sheet")));
  await phone.settled(".phone");
  await tapTwice("Plum");
  await seen("Which fruit?").waitFor({ state: "detached" });
  await phone.tap(await getStableCenter(seen("Menu")));
  await tapTwice("Pear");
  await phone.main.getByRole("menu").waitFor({ state: "detached" });
  expect(await chosen.textContent()).toBe("Plum Pear");

  // A slow answer to one question does not close the next one.
  await phone.tap(await getStableCenter(seen("Dialog")));
  await tapTwice("Confirm", phone.main.getByRole("alertdialog").getByText("Confirm"));
  await phone.tap(await getStableCenter(seen("Cancel")));
  await seen("Eat the apple?").waitFor({ state: "detached" });
  await phone.tap(await getStableCenter(seen("Dialog")));
  await getStableCenter(seen("Cancel"));
  await phone.main.locator("body").evaluate(() => window.app.digest());
  await phone.page.waitForTimeout(500);
  expect(await seen("Eat the apple?").isVisible()).toBe(true);
  expect(await chosen.textContent()).toBe("Plum Pear eaten");
});

it("keeps a page that is being edited, but not from those who must leave", async () => {
  const phone = await openPage("Settings");
  const note = phone.main.getByPlaceholder("A note");
  await note.fill("Buy fruit");
  const routes = () =>
    phone.main
      .locator("body")
      .evaluate(() => window.app.navigationRef.getRootState()?.routes.map(({ name }) => name));
  await phone.tap(await getStableCenter(phone.main.getByTestId("back").last()));
  await expect.poll(() => note.inputValue()).toBe("");
  expect(await routes()).toEqual(["Init", "Main", "Settings"]);

  await note.fill("Buy fruit");
  await phone.tap(await getStableCenter(phone.main.getByText("Sheet", { exact: true })));
  const sheet = phone.main.getByText("Which fruit?");
  await sheet.waitFor();
  await phone.main
    .locator("body")
    .evaluate(() => window.app.navigationRef.resetRoot({ routes: [{ name: "Init" }] }));
  await expect.poll(routes).toEqual(["Init", "Main"]);
  await sheet.waitFor({ state: "detached" });
});

it("shows the last of many overlays, and one call ends it", async () => {
  const phone = await openPage("Settings");
  await phone.main.locator("body").evaluate(() => {
    const { GlobalActionSheet, GlobalFeedback } = window.app;
    for (let count = 1; count <= 50; count++) {
      GlobalActionSheet.showTitle({ title: `Sheet ${count}` });
      GlobalFeedback.loading(`Box ${count}`);
      if (count % 7 === 0) GlobalActionSheet.close();
      if (count % 11 === 0) GlobalFeedback.close();
    }
  });
  await phone.main.getByText("Sheet 50").waitFor();
  await phone.main.getByText("Box 50").waitFor();
  expect(await phone.main.getByText(/^(Sheet|Box) \d+$/).count()).toBe(2);
  await phone.main.locator("body").evaluate(() => {
    window.app.GlobalActionSheet.close();
    window.app.GlobalFeedback.close();
  });
  await expect.poll(() => phone.main.getByText(/^(Sheet|Box) \d+$/).count()).toBe(0);
});

it("turns a switch for a tap, and leaves it when the finger scrolls or thinks better of it", async () => {
  const phone = await openPage("Debug");
  const toggle = phone.main.getByTestId("switch");
  const isOn = () => toggle.getAttribute("aria-checked");
  const slide = async (x: number, y: number) => phone.pull(await getStableCenter(toggle), { x, y });
  await toggle.evaluate((element) => element.scrollIntoView({ block: "center" }));
  // It is on: further to that side is no wish for a change.
  await slide(30, 0);
  await slide(0, -200);
  expect(await isOn()).toBe("true");
  await phone.tap(await getStableCenter(toggle));
  await expect.poll(isOn).toBe("false");
  // It answers again once the thumb has come to rest.
  const slideOn = async () => {
    await slide(30, 0);
    return isOn();
  };
  await expect.poll(slideOn).toBe("true");
  // A screen reader has no finger, and neither has the computer's keyboard.
  const pressOff = async () => {
    await toggle.dispatchEvent("click", { detail: 0 });
    return isOn();
  };
  await expect.poll(pressOff).toBe("false");
  const pressOn = async () => {
    await toggle.press("Space");
    return isOn();
  };
  await expect.poll(pressOn).toBe("true");
});

it("has room for every control on narrow and on wide screens", async () => {
  const phone = await openPhone({ screen: { height: 7000 } }, { webFolder: CONTACT_SHEET_FOLDER });
  await phone.page.setViewportSize({ width: 1000, height: 7100 });
  mkdirSync(PICTURES, { recursive: true });
  for (const width of [320, 360, 400]) {
    await phone.page.evaluate((width) => window.phone.set({ screen: { width } }), width);
    // The apps read the screen's size when they start.
    await phone.page.reload();
    await phone.page.evaluate(() => window.phone.ready);
    await phone.page.evaluate(() => window.phone.show("main"));
    await go(phone, "Debug");
    await phone.main.getByText("YouTube").waitFor();
    await phone.settled(".phone");
    await expect.poll(() => outside(phone, width)).toEqual([]);
    const path = `${PICTURES}/contact-sheet-${width}.png`;
    await phone.page.locator(".screen").screenshot({ path });
  }
  expect(phone.errors).toEqual([]);
});

/** What sticks out of the screen's sides. */
const outside = (phone: PhoneInBrowser, width: number) =>
  phone.main.locator("body").evaluate(
    (body, width) =>
      [...body.querySelectorAll("[role=button], [role=heading], [dir=auto], svg")]
        .filter((each) => {
          const { left, right } = each.getBoundingClientRect();
          return left < 0 || right > width;
        })
        .map((each) => each.textContent),
    width,
  );

it("turns haptic feedback off and on by its whole row", async () => {
  const phone = await openPhone();
  const { main } = phone;
  await phone.page.evaluate(() => window.phone.show("main"));
  for (const text of ["Account", "Settings"]) {
    await phone.tap(await getStableCenter(main.getByText(text, { exact: true }).last()));
  }
  const row = main.getByRole("switch", { name: "Haptic feedback" });
  const isOn = () => row.getAttribute("aria-checked");
  const before = await isOn();
  const title = await getStableCenter(main.getByText("Haptic feedback"));
  const { x, width } = (await row.boundingBox()) ?? { x: 0, width: 0 };
  // Its track, and then its title.
  await phone.tap({ x: x + width - 40, y: title.y });
  await expect.poll(isOn).not.toBe(before);
  await phone.tap(title);
  await expect.poll(isOn).toBe(before);
});
