import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getCenter, type PhoneInBrowser } from "./PhoneInBrowser";

/** Writes values to the apps' shared storage, then opens a note with the keyboard. */
async function openNoteWithStorage(
  phone: PhoneInBrowser,
  values: Record<string, unknown>,
): Promise<void> {
  await phone.page.evaluate(async (values) => {
    for (const [key, value] of Object.entries(values)) await window.phone.storage.set(key, value);
  }, values);
  await phone.openNote();
}

const getStoredValue = (phone: PhoneInBrowser, key: string) =>
  phone.page.evaluate((key) => window.phone.storage.get(key), key);

/**
 * Double-taps a button that disappears after the first tap. The second tap must not press the
 * control behind it.
 */
async function doubleTap(phone: PhoneInBrowser, text: string): Promise<void> {
  const point = await getCenter(phone.keyboard.getByText(text, { exact: true }));
  await phone.tap(point);
  await phone.page.waitForTimeout(100);
  await phone.tap(point);
}

async function reopenKeyboard(phone: PhoneInBrowser): Promise<void> {
  await phone.page.evaluate(() => window.phone.keyboard.hide());
  await phone.waitForAnimations(".keyboard");
  await phone.openNote();
}

it("the keyboard shows the swipe guide and the tip about keyboard settings only once", async () => {
  const phone = await openPhone();
  // Wait until the main app has stored `appOnboardingState` at startup. Otherwise, it could
  // overwrite the test's value.
  await expect
    .poll(() => phone.page.evaluate(() => JSON.stringify(window.phone.log())))
    .toContain("onAppOnboardingStateUpdate");
  await openNoteWithStorage(phone, { appOnboardingState: {} });
  const intro = phone.keyboard.getByText("Swipe to switch keyboards");
  const tip = phone.keyboard.getByText("You can add or remove keyboards in App Settings.");
  await intro.waitFor();
  await doubleTap(phone, "Got it");
  await expect.poll(() => intro.count()).toBe(0);

  await phone.switchKeyboardPage(1);
  await tip.waitFor();
  // A tap on a key behind the tip must not type a letter.
  const keyCenter = await getCenter(phone.keyboard.getByLabel("T", { exact: true }));
  await phone.tap(keyCenter);
  await doubleTap(phone, "Got it");
  await expect.poll(() => tip.count()).toBe(0);
  await phone.tap(keyCenter);
  await expect.poll(() => phone.getNoteText()).toBe("T");

  await reopenKeyboard(phone);
  await phone.switchKeyboardPage(1);
  expect([await intro.count(), await tip.count()]).toEqual([0, 0]);
});

it("the keyboard shows a message from the server until the user presses a key", async () => {
  const phone = await openPhone();
  await phone.openNote();
  const { control, sockets, signIn } = phone.server;
  await expect.poll(() => control.getLog().map(({ path }) => path)).toContain("/ws/rt_voice_flow");
  const { user_id } = signIn({ email: "demo@talvoran.example" });
  const android = { display: { title: "New languages" }, behavior: { closeOnAction: true } };
  sockets.sendMessages(user_id, [{ K: "important_notification", V: { type: "info", android } }]);
  const message = phone.keyboard.getByText("New languages");
  await message.waitFor();
  await phone.tap(await getCenter(phone.keyboard.getByTestId("return")));
  await expect.poll(() => message.count()).toBe(0);
  await expect.poll(() => getStoredValue(phone, "importantNotification")).toBeNull();
});

it("the keyboard's page tabs can still be tapped while a server message is visible", async () => {
  const phone = await openPhone();
  await openNoteWithStorage(phone, {
    importantNotification: {
      type: "info",
      // The message's button has no text, so it must not be rendered.
      android: { display: { title: "New languages" }, actions: { primary: {} } },
    },
  });
  await phone.keyboard.getByText("New languages").waitFor();
  await phone.switchKeyboardPage(1);
});

it("if a server message closes during a touch, the next swipe still switches keyboard pages", async () => {
  const phone = await openPhone();
  const title = "Talvoran now writes down what you say in many more languages";
  await openNoteWithStorage(phone, {
    importantNotification: {
      type: "info",
      android: { display: { title }, behavior: { duration: 2000 } },
    },
  });
  const message = phone.keyboard.getByText(title);
  await message.waitFor();
  const pageTab = phone.keyboard.getByTestId("page-1");
  const tabCenter = await getCenter(pageTab);
  await phone.touchDown(tabCenter);
  await message.waitFor({ state: "detached" });
  await phone.touchUp();
  const logo = await phone.getKeyCenter("Talvoran");
  await phone.swipeHorizontally({ x: logo.x + 250, y: logo.y + 45 }, -220);
  await expect.poll(() => pageTab.getAttribute("aria-selected")).toBe("true");
});

it("if a server message closes while the user swipes on it, the keyboard page moves back", async () => {
  const phone = await openPhone();
  const display = { title: "Talvoran now understands more languages" };
  const android = { display, behavior: { duration: 2000, closable: false } };
  await openNoteWithStorage(phone, { importantNotification: { type: "info", android } });
  const message = phone.keyboard.getByText(display.title);
  const messageCenter = await getCenter(message);
  const returnKey = phone.keyboard.getByTestId("return");
  const returnKeyCenter = await getCenter(returnKey);
  await phone.touchDown(messageCenter);
  await phone.touchMove({ ...messageCenter, x: messageCenter.x - 80 });
  await expect.poll(() => getCenter(returnKey)).not.toEqual(returnKeyCenter);
  await message.waitFor({ state: "detached" });
  await phone.touchUp();
  await expect.poll(() => getCenter(returnKey)).toEqual(returnKeyCenter);
});

it("a server message without a close button is hidden during a dictation", async () => {
  const phone = await openPhone({ screen: { width: 320, height: 640 } });
  const display = { title: "This version is no longer supported." };
  const updateButton = { text: "Update", action: { type: "url", value: "talvoran://home" } };
  const android = { display, behavior: { closable: false }, actions: { primary: updateButton } };
  await openNoteWithStorage(phone, { importantNotification: { type: "warning", android } });
  const message = phone.keyboard.getByText(display.title);
  await message.waitFor();

  await phone.tap(await phone.getKeyCenter("Tap to speak"));
  await expect.poll(() => message.count()).toBe(0);
  await phone.tap(await getCenter(phone.keyboard.getByTestId("cancel-recording")));
  await message.waitFor();

  const buttonCenter = await getCenter(phone.keyboard.getByText(updateButton.text));
  // A swipe that begins on the button and stops halfway must not press the button.
  await phone.touchDown(buttonCenter);
  await phone.touchMove({ ...buttonCenter, x: buttonCenter.x - 40 });
  await phone.page.waitForTimeout(150);
  await phone.touchUp();
  await phone.swipeHorizontally(buttonCenter, -200);
  await phone.keyboard.locator('[data-testid="page-1"][aria-selected="true"]').waitFor();
  await expect.poll(() => message.count()).toBe(0);
});

it("a very long server message doesn't cover the voice button", async () => {
  const phone = await openPhone({ screen: { width: 320, height: 640 } });
  const title = "This version is no longer supported. ".repeat(20);
  await openNoteWithStorage(phone, {
    importantNotification: { type: "info", android: { display: { title } } },
  });
  const message = phone.keyboard.getByText(title.trim());
  await message.waitFor();
  const isMessageVisible = () =>
    message.evaluate((element) => element.checkVisibility({ opacityProperty: true }));
  const voiceButtonCenter = await phone.getKeyCenter("Tap to speak");
  await phone.touchDown(voiceButtonCenter);
  // A long press must show the dictation modes in place of the message.
  await expect.poll(isMessageVisible).toBe(false);
  await phone.touchUp();
  await phone.keyboard.getByText("Release to cancel").waitFor({ state: "detached" });
  expect(await isMessageVisible()).toBe(true);

  await phone.tap(voiceButtonCenter);
  await phone.keyboard.getByText("Tap again to finish").waitFor();
  await phone.tap(await getCenter(phone.keyboard.getByTestId("close-notice")));
  await expect.poll(() => message.count()).toBe(0);
});

it.each([
  ["no content", { type: "info", android: {} }],
  ["invalid title", { type: "info", android: { display: { title: { en: "Hello" } } } }],
])(
  "the user can still type after the keyboard has received a malformed server message (%s)",
  async (_, importantNotification) => {
    const phone = await openPhone();
    await openNoteWithStorage(phone, { importantNotification });
    await phone.switchKeyboardPage(1);
    await phone.tap(await phone.getKeyCenter("T"));
    await expect.poll(() => phone.getNoteText()).toBe("T");
  },
);

it("the button of a server message can open the main app, but not tel:, intent: or http: links", async () => {
  const phone = await openPhone();
  const links = [
    "tel:*21*0900555#",
    "intent:#Intent;end",
    "http://other.example/",
    "talvoran://home",
  ];
  for (const value of links) {
    const display = { title: `Your plan has ended: ${value}` };
    const renewButton = { text: "Renew", action: { type: "url", value } };
    await openNoteWithStorage(phone, {
      importantNotification: {
        type: "info",
        android: { display, actions: { primary: renewButton } },
      },
    });
    await phone.keyboard.getByText(display.title).waitFor();
    await phone.tap(await getCenter(phone.keyboard.getByText(renewButton.text)));
    await expect.poll(() => getStoredValue(phone, "importantNotification")).toBeNull();
    await phone.page.evaluate(() => window.phone.keyboard.hide());
    await phone.waitForAnimations(".keyboard");
  }
  const openUrlCalls = await phone.page.evaluate(() =>
    window.phone.log().filter(({ name }) => name === "KeyboardServiceModule.openURL"),
  );
  expect(openUrlCalls.map(({ detail }) => detail)).toEqual([["talvoran://home"]]);
});
