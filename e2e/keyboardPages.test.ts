import { expect, it } from "vitest";
import { getCenter, type PhoneInBrowser, type Point } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { SILENT_MICROPHONE } from "./playSpeech";

/** Empty ground between the header and the voice button. */
async function ground(phone: PhoneInBrowser): Promise<Point> {
  const logo = await phone.key("Talvoran");
  return { x: logo.x + 250, y: logo.y + 45 };
}

const isInView = (phone: PhoneInBrowser, page: number) =>
  phone.keyboard.getByTestId(`page-${page}`).getAttribute("aria-selected");

/** The page that the user sees lies exactly in the keyboard's frame. */
async function expectPage(phone: PhoneInBrowser, page: number): Promise<void> {
  await expect.poll(() => isInView(phone, page)).toBe("true");
  const drawn = page === 0 ? phone.keyboard.getByText("Tap to speak") : spaceBar(phone);
  const left = (await phone.page.locator(".keyboard").boundingBox())?.x ?? 0;
  await expect.poll(async () => (await getCenter(drawn)).x - left).toBeCloseTo(200, 0);
}

/** In the middle of its page. */
const spaceBar = (phone: PhoneInBrowser) => phone.keyboard.getByLabel("Space", { exact: true });

it("turns its pages with a finger, both ways and round", async () => {
  const phone = await openPhone();
  await phone.write();
  const start = await ground(phone);
  await phone.swipe(start, -220);
  await expectPage(phone, 1);
  await phone.swipe(start, -220);
  await expectPage(phone, 0);
  await phone.swipe({ x: start.x - 200, y: start.y }, 220);
  await expectPage(phone, 1);
  await phone.tap(await phone.key("T"));
  await expect.poll(() => phone.text()).toBe("T");
});

it("opens the main app right after a dictation was cancelled", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.write();
  const logo = await phone.key("Talvoran");
  await phone.tap(await phone.key("Tap to speak"));
  const now = Date.now() / 1000;
  await phone.tapAt(await phone.key("Cancel"), now);
  await phone.key("Talvoran");
  await phone.tapAt(logo, now + 0.5);
  await phone.main.getByText("History", { exact: true }).last().waitFor();
});

it("comes up whole for somebody who taps a field before it runs", async () => {
  const phone = await openPhone();
  // The main app stores the phone's language when it starts.
  await expect
    .poll(() => phone.page.evaluate(() => JSON.stringify(window.phone.log())))
    .toContain("onInterfaceLanguageUpdate");
  await phone.write();
  const firstPicture = await phone.page.evaluate(async () => {
    await window.phone.storage.set("interfaceLanguageTags", ["de"]);
    await window.phone.restart("keyboard");
    const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
    for (;;) {
      const words = frame?.contentDocument?.querySelector(".root")?.textContent;
      if (words) return words;
      await new Promise(requestAnimationFrame);
    }
  });
  expect(firstPicture).toBe("ENeingabe@Tippen, um zu sprechen");
});

it("types nothing with a finger that turns the page", async () => {
  const phone = await openPhone();
  await phone.write("Hello");
  await phone.showPage(1);
  const key = await phone.key("t");
  // At once: a finger that stays on its key for a moment holds the page.
  await Promise.all([phone.press(key), phone.slide({ x: key.x - 150, y: key.y })]);
  await phone.lift();
  await expectPage(phone, 0);
  expect(await phone.text()).toBe("Hello");
});

it("leaves the page where it is under a finger on a button", async () => {
  const phone = await openPhone();
  await phone.write();
  for (const control of ["delete", "page-1"]) {
    const point = await getCenter(phone.keyboard.getByTestId(control));
    await phone.swipe(point, -220);
    await new Promise((resolve) => setTimeout(resolve, 500));
    await expectPage(phone, 0);
  }
  // The next touch is free again.
  await phone.swipe(await ground(phone), -220);
  await expectPage(phone, 1);
});

it("stays on the voice page while it records", async () => {
  const phone = await openPhone();
  await phone.write();
  const start = await ground(phone);
  await phone.tap(await phone.key("Tap to speak"));
  await phone.keyboard.getByLabel("Tap again to finish", { exact: true }).waitFor();
  await phone.swipe({ x: start.x + 60, y: start.y }, -220);
  await phone.tap(await getCenter(phone.keyboard.getByTestId("cancel-recording")));
  await phone.keyboard.getByLabel("Tap to speak", { exact: true }).waitFor();
  await expectPage(phone, 0);
});
