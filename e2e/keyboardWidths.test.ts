import { mkdirSync } from "node:fs";
import { expect, it } from "vitest";
import { openPhone } from "./phone";

const PICTURES = ".build/pictures";
/** In the strip of words. */
const PANEL_TOGGLE_WIDTH = 42;
const LINE_MARGIN = 10;

it.each([
  [320, false],
  [320, true],
  [360, false],
  [360, true],
  [400, false],
  [400, true],
])("fits a phone %i points wide, dark: %s", async (width, darkMode) => {
  const phone = await openPhone({ darkMode, screen: { width } });
  // The apps read the screen's size when they start.
  await phone.page.reload();
  await phone.page.evaluate(() => window.phone.ready);
  await phone.write("Dinner on Friday");

  const frame = await phone.page.locator(".keyboard").boundingBox();
  expect(frame?.width).toBe(width);
  const left = frame?.x ?? 0;
  const box = async (control: ReturnType<typeof phone.keyboard.getByTestId>) => {
    const { x, width } = (await control.boundingBox()) ?? { x: Number.NaN, width: 0 };
    return { start: x - left, end: x - left + width };
  };
  const logo = await box(phone.keyboard.getByLabel("Talvoran"));
  const first = await box(phone.keyboard.getByTestId("page-0"));
  const last = await box(phone.keyboard.getByTestId("page-1"));
  expect([logo.start, width - last.end]).toEqual([18, 20]);
  expect(first.start - logo.end).toBeGreaterThan(16);

  mkdirSync(PICTURES, { recursive: true });
  const takePicture = (name: string) =>
    phone.page.locator(".keyboard").screenshot({
      path: `${PICTURES}/keyboard-${width}-${darkMode ? "dark" : "light"}-${name}.png`,
    });
  for (const page of [0, 1]) {
    await phone.showPage(page);
    await takePicture(`${page}`);
  }

  await phone.showKeyboard("zh-CN:pinyin_9key");
  for (const key of ["MNO", "GHI"]) await phone.tap(await phone.key(key));
  const toggle = await phone.key("More");
  expect(toggle.x - left).toBe(width - 21);
  await takePicture("words");
  await phone.tap(toggle);
  await phone.keyboard.getByTestId("candidate-panel").waitFor();
  await takePicture("all-words");

  await phone.showKeyboard("en-US:qwerty");
  for (const key of ["H", "e", "l"]) await phone.tap(await phone.key(key));
  await phone.keyboard.getByText("Help", { exact: true }).waitFor();
  await takePicture("english-words");
  // A word shows whole or not at all, and no line stands alone before the strip's end.
  const end = width - PANEL_TOGGLE_WIDTH;
  for (const word of await phone.keyboard.getByRole("button", { name: /^"?Hel/ }).all()) {
    const letters = await box(word.getByText(/Hel/));
    const item = await box(word);
    const isWholeOrHidden = letters.end <= end || item.start - LINE_MARGIN >= end;
    expect(isWholeOrHidden, `${await word.innerText()} from ${item.start}, in ${end}`).toBe(true);
  }
});
