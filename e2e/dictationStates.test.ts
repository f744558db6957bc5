import { mkdirSync } from "node:fs";
import { expect, it } from "vitest";
import { getCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { SILENT_MICROPHONE } from "./playSpeech";

const PICTURES = ".build/pictures";
const SOCKET = "/ws/rt_voice_flow";

it.each([
  ["light", false],
  ["dark", true],
])("shows each state of a dictation, and the next one at once, in %s", async (scheme, darkMode) => {
  const phone = await openPhone({ ...SILENT_MICROPHONE, darkMode });
  const { control } = phone.server;
  const { keyboard } = phone;
  mkdirSync(PICTURES, { recursive: true });
  const picture = async (state: string) => {
    // The longest movement from one state to the next.
    await phone.page.waitForTimeout(400);
    const path = `${PICTURES}/dictation-${scheme}-${state}.png`;
    await phone.page.locator(".keyboard").screenshot({ path });
  };
  const tap = async (label: string) => phone.tap(await phone.key(label));
  const says = (text: string) => keyboard.getByText(text, { exact: false }).first().waitFor();

  await phone.write("Dinner on Friday");
  await picture("rest");
  await tap("Tap to speak");
  await says("Tap again to finish");
  await picture("listens");
  control.addRule({
    path: SOCKET,
    at: "result",
    delay: 1500,
    text: "Hello.",
    send: [{ K: "process_mode", V: { web_access: true } }],
  });
  await phone.page.waitForTimeout(500);
  await tap("Tap again to finish");
  await says("Searching the web");
  await picture("searches");
  await expect.poll(() => phone.text()).toContain("Hello.");
  await picture("text");

  control.addRule({ path: SOCKET, at: "result", close: { code: 1011 } });
  await tap("Tap to speak");
  await phone.page.waitForTimeout(900);
  await tap("Tap again to finish");
  await says("Retry");
  await picture("failed");
  // The tap that takes the notice away begins the next one.
  await tap("Tap to speak");
  await says("Tap again to finish");
  expect(await keyboard.getByText("Retry").count()).toBe(0);
  await phone.tap(await getCenter(keyboard.getByTestId("cancel-recording")));
  await says("Tap to speak");
  expect(phone.errors).toEqual([]);
});

it("brings all controls back in the same frame as the microphone", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.write();
  phone.server.control.addRule({ path: SOCKET, at: "result", delay: 500, text: "Hello." });
  await phone.tap(await phone.key("Tap to speak"));
  await phone.page.waitForTimeout(900);
  await phone.tap(await phone.key("Tap again to finish"));
  await phone.key("Thinking");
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
