import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter, type PhoneInBrowser, type Point } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF } from "./playSpeech";

/** Returns a point between the header and the voice button, without a control. */
async function getEmptyPoint(phone: PhoneInBrowser): Promise<Point> {
  const logo = await phone.getKeyCenter("Talvoran");
  return { x: logo.x + 250, y: logo.y + 45 };
}

const getPageSelection = (phone: PhoneInBrowser, page: number) =>
  phone.keyboard.getByTestId(`page-${page}`).getAttribute("aria-selected");

/** Checks that this page is selected and horizontally centred in the keyboard. */
async function expectCurrentPage(phone: PhoneInBrowser, page: number): Promise<void> {
  await expect.poll(() => getPageSelection(phone, page)).toBe("true");
  const pageElement = page === 0 ? phone.keyboard.getByText("Tap to speak") : findSpaceBar(phone);
  const keyboardLeft = (await phone.page.locator(".keyboard").boundingBox())?.x ?? 0;
  await expect
    .poll(async () => (await getCenter(pageElement)).x - keyboardLeft)
    .toBeCloseTo(200, 0);
}

/** Finds the space bar, which is horizontally centred on its page. */
const findSpaceBar = (phone: PhoneInBrowser) => phone.keyboard.getByLabel("Space", { exact: true });

it("swiping switches keyboard pages in both directions and wraps around at the last page", async () => {
  const phone = await openPhone();
  await phone.openNote();
  const swipeStart = await getEmptyPoint(phone);
  await phone.swipeHorizontally(swipeStart, -220);
  await expectCurrentPage(phone, 1);
  await phone.swipeHorizontally(swipeStart, -220);
  await expectCurrentPage(phone, 0);
  await phone.swipeHorizontally({ x: swipeStart.x - 200, y: swipeStart.y }, 220);
  await expectCurrentPage(phone, 1);
  await phone.tap(await phone.getKeyCenter("T"));
  await expect.poll(() => phone.getNoteText()).toBe("T");
});

it("tapping the logo opens the main app, even right after a dictation was cancelled", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote();
  const logo = await phone.getKeyCenter("Talvoran");
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  const now = Date.now() / 1000;
  await phone.tapAtTime(await phone.getKeyCenter("Cancel"), now);
  await phone.getKeyCenter("Talvoran");
  await phone.tapAtTime(logo, now + 0.5);
  await phone.mainApp.getByText("History", { exact: true }).last().waitFor();
});

it("the keyboard's first frame after a restart already uses the selected interface language", async () => {
  const phone = await openPhone();
  // Wait until the main app has stored the phone's language at startup. Otherwise, it could
  // overwrite the test's value.
  await expect
    .poll(() => phone.page.evaluate(() => JSON.stringify(window.phone.log())))
    .toContain("onInterfaceLanguageUpdate");
  await phone.openNote();
  const firstRenderedText = await phone.page.evaluate(async () => {
    await window.phone.storage.set("interfaceLanguageTags", ["de"]);
    await window.phone.restart("keyboard");
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    for (;;) {
      const text = frame?.contentDocument?.querySelector(".root")?.textContent;
      if (text) return text;
      await new Promise(requestAnimationFrame);
    }
  });
  expect(firstRenderedText).toBe("ENeingabe@Tippen, um zu sprechen");
});

it("swiping across a key switches the keyboard page without typing a letter", async () => {
  const phone = await openPhone();
  await phone.openNote("Hello");
  await phone.switchKeyboardPage(1);
  const key = await phone.getKeyCenter("t");
  // Send both events together, because a finger that has rested on a key can't swipe the page.
  await Promise.all([phone.touchDown(key), phone.touchMove({ x: key.x - 150, y: key.y })]);
  await phone.touchUp();
  await expectCurrentPage(phone, 0);
  expect(await phone.getNoteText()).toBe("Hello");
});

it("a swipe that starts on a button doesn't switch the keyboard page", async () => {
  const phone = await openPhone();
  await phone.openNote();
  for (const testId of ["delete", "page-1"]) {
    const point = await getCenter(phone.keyboard.getByTestId(testId));
    await phone.swipeHorizontally(point, -220);
    await new Promise((resolve) => setTimeout(resolve, 500));
    await expectCurrentPage(phone, 0);
  }
  // A swipe next to the buttons must still switch the page.
  await phone.swipeHorizontally(await getEmptyPoint(phone), -220);
  await expectCurrentPage(phone, 1);
});

it("swiping doesn't switch keyboard pages while a dictation is being recorded", async () => {
  const phone = await openPhone();
  await phone.openNote();
  const swipeStart = await getEmptyPoint(phone);
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await phone.keyboard.getByLabel("Tap again to finish", { exact: true }).waitFor();
  await phone.swipeHorizontally({ x: swipeStart.x + 60, y: swipeStart.y }, -220);
  await phone.tap(await getCenter(phone.keyboard.getByTestId("cancel-recording")));
  await phone.keyboard.getByLabel("Tap to speak", { exact: true }).waitFor();
  await expectCurrentPage(phone, 0);
});
