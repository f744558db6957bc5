import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import { getStableCenter as comeToRest, getCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";
import { playSpeech, SILENT_MICROPHONE } from "./playSpeech";

const SOCKET = "/ws/rt_voice_flow";
const SLOW_TEXTS = Number(process.env.SLOW_TEXTS ?? 3);
const TO_SERVER_AND_BACK = { timeout: 20_000 };

const atRest = (phone: PhoneInBrowser) =>
  phone.keyboard.getByLabel("Tap to speak", { exact: true }).waitFor();

const button = async (phone: PhoneInBrowser, id: string) =>
  getCenter(phone.keyboard.getByTestId(id));

/** Says it between two taps. */
async function dictate(phone: PhoneInBrowser, text: string): Promise<void> {
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, text);
  await phone.tap(await phone.key("Tap again to finish"));
}

/** Taps one after the other, before anything can be drawn anew in between. */
const tapInOneGo = (phone: PhoneInBrowser, ...buttons: string[]) =>
  phone.keyboard.locator("body").evaluate((body, buttons) => {
    for (const button of buttons) {
      const target = body.querySelector(button);
      if (!target) throw new Error(`Nothing is drawn there: ${button}`);
      const { x, y, width, height } = target.getBoundingClientRect();
      const middle = { clientX: x + width / 2, clientY: y + height / 2 };
      for (const type of ["pointerdown", "pointerup"]) {
        target.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 9, ...middle }));
      }
    }
  }, buttons);

const microphone = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    const state = await window.phone.storage.get("microphoneRecorderState");
    return (state as { status: string }).status;
  });

it("writes what is said, changes it as one says, and takes back either", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.write("Hello.");
  const shows = (text: string) => expect.poll(() => phone.text(), TO_SERVER_AND_BACK).toBe(text);
  await dictate(phone, "where is the station");
  await shows("Hello. Where is the station?");
  await phone.tap(await phone.key("Speak to edit"));
  await playSpeech(phone, "make it upper case");
  const finish = phone.keyboard.getByRole("button", { name: "Tap again to finish" });
  await phone.tap(await getCenter(finish));
  await shows("Hello. WHERE IS THE STATION?");
  await phone.tap(await button(phone, "undo"));
  await shows("Hello. Where is the station?");
  await phone.tap(await button(phone, "undo"));
  await shows("Hello.");
  await phone.tap(await button(phone, "redo"));
  await shows("Hello. Where is the station?");
  expect(phone.errors).toEqual([]);
});

it.each(["before a word is said", "while it is said", "while its text is awaited"])(
  "gives up a dictation %s",
  async (when) => {
    const phone = await openPhone(SILENT_MICROPHONE);
    phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", delay: 500 });
    await phone.write();
    if (when.includes("before")) {
      // A quick finger may still meet the page switcher, and must not leave the recording alone.
      await tapInOneGo(phone, '[aria-label="Tap to speak"]', '[data-testid="page-1"]');
    } else {
      await phone.tap(await phone.key("Tap to speak"));
      await playSpeech(phone, "where is the station");
    }
    if (when.includes("awaited")) await phone.tap(await phone.key("Tap again to finish"));
    await phone.tap(await button(phone, "cancel-recording"));
    await atRest(phone);
    // The next one is written alone.
    await dictate(phone, "thank you for dinner");
    await expect.poll(() => phone.text(), TO_SERVER_AND_BACK).not.toBe("");
    expect(await phone.text()).toBe("Thank you for dinner.");
  },
);

it("shows its buttons again although the page is turned while they come back", async () => {
  const phone = await openPhone();
  await phone.write();
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, "hello");
  await phone.tap(await button(phone, "cancel-recording"));
  await phone.swipe(await button(phone, "delete"), -220);
  await phone.showPage(0);
  const opacity = () =>
    phone.keyboard.getByTestId("return").evaluate((drawn) => {
      let opacity = 1;
      for (let each: Element | null = drawn; each; each = each.parentElement) {
        opacity *= Number(getComputedStyle(each).opacity);
      }
      return opacity;
    });
  await expect.poll(opacity).toBe(1);
});

it("listens no longer once the keyboard is gone", async () => {
  const phone = await openPhone();
  await phone.write();
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, "where is the station");
  await phone.page.evaluate(() => window.phone.keyboard.hide());
  await expect.poll(() => microphone(phone)).toBe("idle");
  await phone.write("Hello");
  await atRest(phone);
  expect(await phone.text()).toBe("Hello");
});

it("loses no word when the network fails in the middle", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.write();
  await phone.tap(await phone.key("Tap to speak"));
  await playSpeech(phone, "where is the station");
  await phone.page.evaluate(() => window.phone.set({ online: false }));
  // Other second sentences are misheard now and then: "thank you for dinner" once in thirty times.
  await playSpeech(phone, "please start without me");
  await phone.tap(await phone.key("Tap again to finish"));
  const retry = phone.keyboard.getByText("Retry");
  await retry.waitFor();
  await phone.page.evaluate(() => window.phone.set({ online: true }));
  await phone.tap(await getCenter(retry));
  await expect
    .poll(() => phone.text(), TO_SERVER_AND_BACK)
    .toMatch(/station.+please start without me\.$/i);
});

it("writes every text on a phone that is 20 times slower", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.write();
  const devtools = await phone.page.context().newCDPSession(phone.page);
  await devtools.send("Emulation.setCPUThrottlingRate", { rate: 20 });
  let written = "";
  for (let count = 1; count <= SLOW_TEXTS; count++) {
    phone.server.control.addRule({ path: SOCKET, at: "result", text: `Number ${count}.` });
    await phone.tap(await phone.key("Tap to speak"));
    await phone.page.waitForTimeout(800);
    await phone.tap(await phone.key("Tap again to finish"));
    written += `Number ${count}.`;
    await expect.poll(() => phone.text(), TO_SERVER_AND_BACK).toBe(written);
  }
}, 600_000);

it("takes two quick taps for one, also where the second is heard of late", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.write();
  const button = await phone.key("Tap to speak");
  const now = Date.now() / 1000;
  const finish = phone.keyboard.getByLabel("Tap again to finish", { exact: true });
  await phone.tapAt(button, now);
  await playSpeech(phone, "hello");
  await phone.tapAt(button, now + 0.2);
  await phone.page.waitForTimeout(300);
  await finish.waitFor({ timeout: 1000 });
  await phone.tapAt(button, now + 2);
  await expect.poll(() => phone.text(), TO_SERVER_AND_BACK).not.toBe("");
});

it("means what was under the finger, and not what its first tap has brought there", async () => {
  const phone = await openPhone({ ...SILENT_MICROPHONE, screen: { width: 320, height: 640 } });
  const { control } = phone.server;
  await phone.write();
  const twice = async (drawn: Locator) => {
    const box = await drawn.boundingBox();
    if (!box) throw new Error("It is not there.");
    // Its right end lies where the cross that cancels comes.
    const end = { x: box.x + box.width - 2, y: box.y + box.height / 2 };
    await phone.tap(end);
    await phone.page.waitForTimeout(100);
    await phone.tap(end);
  };
  const record = async () => {
    // Sooner, it would be the second half of the tap that has ended the last one.
    await phone.page.waitForTimeout(450);
    await phone.tap(await phone.key("Tap to speak"));
    await playSpeech(phone, "where is the station");
  };
  const fail = async () => {
    control.addRule({ path: SOCKET, at: "result", close: { code: 1011 } });
    await record();
    await phone.tap(await phone.key("Tap again to finish"));
  };
  const { keyboard } = phone;
  await fail();
  control.addRule({ path: "/ai/voice_flow", delay: 500 });
  await twice(keyboard.getByRole("button", { name: "Retry" }));
  await expect.poll(() => phone.text(), TO_SERVER_AND_BACK).toBe("Where is the station?");
  await fail();
  await twice(keyboard.getByTestId("close-notice"));
  control.addRule({ path: SOCKET, at: "result", delay: 1500, text: "Hello." });
  await record();
  const takeMicrophone = (microphoneTaken: boolean) =>
    phone.page.evaluate((change) => window.phone.set(change), { microphoneTaken });
  await takeMicrophone(true);
  await twice(keyboard.getByRole("alert"));
  await expect.poll(() => phone.text()).toContain("Hello.");
  await takeMicrophone(false);
  await record();
  await twice(keyboard.getByTestId("cancel-recording"));
  await phone.page.waitForTimeout(300);
  await atRest(phone);
  const voicePage = keyboard.getByTestId("page-0");
  expect(await voicePage.getAttribute("aria-selected")).toBe("true");
});

it("offers to ask again when the server has kept silent for too long", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  phone.server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", silent: true });
  await phone.write();
  await dictate(phone, "where is the station");
  const retry = phone.keyboard.getByText("Retry");
  await retry.waitFor({ timeout: 25_000 });
  await phone.tap(await getCenter(retry));
  await expect.poll(() => phone.text(), TO_SERVER_AND_BACK).toBe("Where is the station?");
});

it.each([
  { without: "network", settings: { online: false } },
  { without: "permission", settings: { permissions: { microphone: "denied" as const } } },
])("leads to the main app without $without", async ({ settings }) => {
  const phone = await openPhone(settings);
  await phone.write("Hello");
  await phone.tap(await phone.key("Tap to speak"));
  await phone.page.locator(".phone[data-front=main]").waitFor();
  await phone.write("Hello");
  await atRest(phone);
});

it("deletes once for a tap, and on and on while the key is held", async () => {
  const phone = await openPhone();
  await phone.write("one two three four");
  const key = await button(phone, "delete");
  const atSign = await button(phone, "symbols");
  // On a line of its icon, which is another one while the key is pressed.
  await phone.tap({ x: key.x, y: key.y - 6 });
  await phone.tap(atSign);
  await expect.poll(() => phone.text()).toBe("one two three fou@");
  await phone.press(key);
  await expect.poll(async () => (await phone.text()).length).toBeLessThan(14);
  await phone.lift();
  const left = await phone.text();
  await phone.tap(atSign);
  await expect.poll(() => phone.text()).toBe(`${left}@`);
});

it("makes no click sound that a recording would pick up", async () => {
  const phone = await openPhone(SILENT_MICROPHONE);
  await phone.write("a");
  for (const name of ["Delete", "English (US)", "Voice", "Tap to speak", "Cancel"]) {
    await phone.tap(await phone.key(name));
  }
  await phone.page.evaluate(() => window.phone.show("main"));
  await phone.tap(await comeToRest(phone.main.getByText("History", { exact: true }).last()));
  const clicks = async () =>
    (await phone.page.evaluate(() => window.phone.log()))
      .filter(({ name }) => name === "SystemModule.playClickSound")
      .map(({ app }) => app);
  // As Android has it, the main app's buttons make one.
  await expect.poll(clicks).toEqual(["main"]);
});
