import { mkdirSync } from "node:fs";
import { expect, it } from "vitest";
import { openPhone } from "./openPhone";

const SCREENSHOT_FOLDER = ".build/pictures";
/** Width of the button at the end of the candidate strip, in points. */
const PANEL_TOGGLE_WIDTH = 42;
/** Space on each side of the divider between two candidates, in points. */
const LINE_MARGIN = 10;

it.each([
  [320, false],
  [320, true],
  [360, false],
  [360, true],
  [400, false],
  [400, true],
])("the keyboard fits on the screen (width %i pt, dark mode: %s)", async (width, darkMode) => {
  const phone = await openPhone({ darkMode, screen: { width } });
  // Reload the apps, because they read the screen size only at startup.
  await phone.page.reload();
  await phone.page.evaluate(() => window.phone.ready);
  await phone.openNote("Dinner on Friday");

  const keyboardBounds = await phone.page.locator(".keyboard").boundingBox();
  expect(keyboardBounds?.width).toBe(width);
  const keyboardLeft = keyboardBounds?.x ?? 0;
  const getHorizontalBounds = async (element: ReturnType<typeof phone.keyboard.getByTestId>) => {
    const { x, width } = (await element.boundingBox()) ?? { x: Number.NaN, width: 0 };
    return { start: x - keyboardLeft, end: x - keyboardLeft + width };
  };
  const logoBounds = await getHorizontalBounds(phone.keyboard.getByLabel("Talvoran"));
  const firstTabBounds = await getHorizontalBounds(phone.keyboard.getByTestId("page-0"));
  const lastTabBounds = await getHorizontalBounds(phone.keyboard.getByTestId("page-1"));
  expect([logoBounds.start, width - lastTabBounds.end]).toEqual([18, 20]);
  expect(firstTabBounds.start - logoBounds.end).toBeGreaterThan(16);

  mkdirSync(SCREENSHOT_FOLDER, { recursive: true });
  const takeScreenshot = (name: string) =>
    phone.page.locator(".keyboard").screenshot({
      path: `${SCREENSHOT_FOLDER}/keyboard-${width}-${darkMode ? "dark" : "light"}-${name}.png`,
    });
  for (const page of [0, 1]) {
    await phone.switchKeyboardPage(page);
    await takeScreenshot(`${page}`);
  }

  await phone.openInputMethods("zh-CN:pinyin_9key");
  for (const key of ["MNO", "GHI"]) await phone.tap(await phone.getKeyCenter(key));
  const moreButtonCenter = await phone.getKeyCenter("More");
  expect(moreButtonCenter.x - keyboardLeft).toBe(width - 21);
  await takeScreenshot("words");
  await phone.tap(moreButtonCenter);
  await phone.keyboard.getByTestId("candidate-panel").waitFor();
  await takeScreenshot("all-words");

  await phone.openInputMethods("en-US:qwerty");
  for (const key of ["H", "e", "l"]) await phone.tap(await phone.getKeyCenter(key));
  await phone.keyboard.getByText("Help", { exact: true }).waitFor();
  await takeScreenshot("english-words");
  // The candidate strip must not end with a truncated candidate or with a divider.
  const end = width - PANEL_TOGGLE_WIDTH;
  for (const word of await phone.keyboard.getByRole("button", { name: /^"?Hel/ }).all()) {
    const letters = await getHorizontalBounds(word.getByText(/Hel/));
    const item = await getHorizontalBounds(word);
    const isWholeOrHidden = letters.end <= end || item.start - LINE_MARGIN >= end;
    expect(isWholeOrHidden, `${await word.innerText()} from ${item.start}, in ${end}`).toBe(true);
  }
});
