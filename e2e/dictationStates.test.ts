import { mkdirSync } from "node:fs";
import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter } from "./PhoneInBrowser";
import { COMPUTER_MICROPHONE_OFF } from "./playSpeech";

const SCREENSHOT_FOLDER = ".build/pictures";
const DICTATION_SOCKET_PATH = "/ws/rt_voice_flow";

it.each([
  ["light", false],
  ["dark", true],
])(
  "shows the recording, processing and error states of a dictation in %s mode",
  async (scheme, darkMode) => {
    const phone = await openPhone({ ...COMPUTER_MICROPHONE_OFF, darkMode });
    const { control } = phone.server;
    const { keyboard } = phone;
    mkdirSync(SCREENSHOT_FOLDER, { recursive: true });
    const takeScreenshot = async (state: string) => {
      // Wait for the longest animation between two states to end.
      await phone.page.waitForTimeout(400);
      const path = `${SCREENSHOT_FOLDER}/dictation-${scheme}-${state}.png`;
      await phone.page.locator(".keyboard").screenshot({ path });
    };
    const tap = async (label: string) => phone.tap(await phone.getKeyCenter(label));
    const waitForText = (text: string) =>
      keyboard.getByText(text, { exact: false }).first().waitFor();

    await phone.openNote("Dinner on Friday");
    await takeScreenshot("rest");
    await tap("Tap to speak");
    await waitForText("Tap again to finish");
    await takeScreenshot("listens");
    control.addRule({
      path: DICTATION_SOCKET_PATH,
      at: "result",
      delay: 1500,
      text: "Hello.",
      send: [{ K: "process_mode", V: { web_access: true } }],
    });
    await phone.page.waitForTimeout(500);
    await tap("Tap again to finish");
    await waitForText("Searching the web");
    await takeScreenshot("searches");
    await expect.poll(() => phone.getNoteText()).toContain("Hello.");
    await takeScreenshot("text");

    control.addRule({ path: DICTATION_SOCKET_PATH, at: "result", close: { code: 1011 } });
    await tap("Tap to speak");
    await phone.page.waitForTimeout(900);
    await tap("Tap again to finish");
    await waitForText("Retry");
    await takeScreenshot("failed");
    // A single tap must close the error notice and start the next dictation.
    await tap("Tap to speak");
    await waitForText("Tap again to finish");
    expect(await keyboard.getByText("Retry").count()).toBe(0);
    await phone.tap(await getCenter(keyboard.getByTestId("cancel-recording")));
    await waitForText("Tap to speak");
    expect(phone.errors).toEqual([]);
  },
);

it("all keyboard buttons reappear in the same frame after a dictation", async () => {
  const phone = await openPhone(COMPUTER_MICROPHONE_OFF);
  await phone.openNote();
  phone.server.control.addRule({
    path: DICTATION_SOCKET_PATH,
    at: "result",
    delay: 500,
    text: "Hello.",
  });
  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await phone.page.waitForTimeout(900);
  await phone.tap(await phone.getKeyCenter("Tap again to finish"));
  await phone.getKeyCenter("Thinking");
  const states = await phone.keyboard.locator("body").evaluate(async (body) => {
    const seen = new Set<string>();
    const drawn: Record<string, string> = {
      cancel: "[data-testid=cancel-recording]",
      microphone: '[aria-label="Tap to speak"]',
      pages: "[data-testid=page-1]",
      return: ':not([aria-hidden="true"] *)[data-testid=return]',
      undo: ':not([aria-hidden="true"] *)[data-testid=undo]',
    };
    while (seen.size === 0 || body.querySelector('[aria-label="Thinking"]')) {
      await new Promise(requestAnimationFrame);
      const names = Object.keys(drawn).filter((name) => body.querySelector(drawn[name] as string));
      seen.add(names.join(" "));
    }
    return [...seen];
  });
  expect(states).toEqual(["cancel", "microphone pages return undo"]);
});
