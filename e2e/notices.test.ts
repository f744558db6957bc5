import { expect, it } from "vitest";
import { getCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";

/** Puts a record where the other app would, before the keyboard comes up. */
async function write(phone: PhoneInBrowser, records: Record<string, unknown>): Promise<void> {
  await phone.page.evaluate(async (records) => {
    for (const [key, value] of Object.entries(records)) await window.phone.storage.set(key, value);
  }, records);
  await phone.write();
}

const stored = (phone: PhoneInBrowser, key: string) =>
  phone.page.evaluate((key) => window.phone.storage.get(key), key);

/** As some do: the second tap is not meant for what lay beneath. */
async function doubleTap(phone: PhoneInBrowser, text: string): Promise<void> {
  const point = await getCenter(phone.keyboard.getByText(text, { exact: true }));
  await phone.tap(point);
  await phone.page.waitForTimeout(100);
  await phone.tap(point);
}

async function reopen(phone: PhoneInBrowser): Promise<void> {
  await phone.page.evaluate(() => window.phone.keyboard.hide());
  await phone.settled(".keyboard");
  await phone.write();
}

it("shows a newcomer how pages turn, and later where keyboards are chosen, once each", async () => {
  const phone = await openPhone();
  // The main app tidies this record when it starts, and would write the old one back.
  await expect
    .poll(() => phone.page.evaluate(() => JSON.stringify(window.phone.log())))
    .toContain("onAppOnboardingStateUpdate");
  await write(phone, { appOnboardingState: {} });
  const intro = phone.keyboard.getByText("Swipe to switch keyboards");
  const tip = phone.keyboard.getByText("You can add or remove keyboards in App Settings.");
  await intro.waitFor();
  await doubleTap(phone, "Got it");
  await expect.poll(() => intro.count()).toBe(0);

  await phone.showPage(1);
  await tip.waitFor();
  // No key answers under the tip.
  const key = await getCenter(phone.keyboard.getByLabel("T", { exact: true }));
  await phone.tap(key);
  await doubleTap(phone, "Got it");
  await expect.poll(() => tip.count()).toBe(0);
  await phone.tap(key);
  await expect.poll(() => phone.text()).toBe("T");

  await reopen(phone);
  await phone.showPage(1);
  expect([await intro.count(), await tip.count()]).toEqual([0, 0]);
});

it("shows a server's message until a button of the keyboard is pressed", async () => {
  const phone = await openPhone();
  await phone.write();
  const { control, sockets, signIn } = phone.server;
  await expect.poll(() => control.log().map(({ path }) => path)).toContain("/ws/rt_voice_flow");
  const { user_id } = signIn({ email: "demo@talvoran.example" });
  const android = { display: { title: "New languages" }, behavior: { closeOnAction: true } };
  sockets.send(user_id, [{ K: "important_notification", V: { type: "info", android } }]);
  const message = phone.keyboard.getByText("New languages");
  await message.waitFor();
  await phone.tap(await getCenter(phone.keyboard.getByTestId("return")));
  await expect.poll(() => message.count()).toBe(0);
  await expect.poll(() => stored(phone, "importantNotification")).toBeNull();
});

it("covers no more of the keyboard than it needs", async () => {
  const phone = await openPhone();
  await write(phone, {
    importantNotification: {
      type: "info",
      // A button without words is none.
      android: { display: { title: "New languages" }, actions: { primary: {} } },
    },
  });
  await phone.keyboard.getByText("New languages").waitFor();
  await phone.showPage(1);
});

it("frees the pages when it goes, even under a finger", async () => {
  const phone = await openPhone();
  const title = "Talvoran now writes down what you say in many more languages";
  await write(phone, {
    importantNotification: {
      type: "info",
      android: { display: { title }, behavior: { duration: 2000 } },
    },
  });
  const message = phone.keyboard.getByText(title);
  await message.waitFor();
  const page = phone.keyboard.getByTestId("page-1");
  const under = await getCenter(page);
  await phone.press(under);
  await message.waitFor({ state: "detached" });
  await phone.lift();
  const logo = await phone.key("Talvoran");
  await phone.swipe({ x: logo.x + 250, y: logo.y + 45 }, -220);
  await expect.poll(() => page.getAttribute("aria-selected")).toBe("true");
});

it("stands in nobody's way where it covers a narrow keyboard's top and has no cross", async () => {
  const phone = await openPhone({ screen: { width: 320, height: 640 } });
  const display = { title: "This version is no longer supported." };
  const update = { text: "Update", action: { type: "url", value: "talvoran://home" } };
  const android = { display, behavior: { closable: false }, actions: { primary: update } };
  await write(phone, { importantNotification: { type: "warning", android } });
  const message = phone.keyboard.getByText(display.title);
  await message.waitFor();

  await phone.tap(await phone.key("Tap to speak"));
  await expect.poll(() => message.count()).toBe(0);
  await phone.tap(await getCenter(phone.keyboard.getByTestId("cancel-recording")));
  await message.waitFor();

  const button = await getCenter(phone.keyboard.getByText(update.text));
  // A finger that has begun to turn the page, and thinks better of it, presses nothing.
  await phone.press(button);
  await phone.slide({ ...button, x: button.x - 40 });
  await phone.page.waitForTimeout(150);
  await phone.lift();
  await phone.swipe(button, -200);
  await phone.keyboard.locator('[data-testid="page-1"][aria-selected="true"]').waitFor();
  await expect.poll(() => message.count()).toBe(0);
});

it("leaves the microphone free, however much the server has to say", async () => {
  const phone = await openPhone({ screen: { width: 320, height: 640 } });
  const title = "This version is no longer supported. ".repeat(20);
  await write(phone, { importantNotification: { type: "info", android: { display: { title } } } });
  const message = phone.keyboard.getByText(title.trim());
  await message.waitFor();
  const isSeen = () => message.evaluate((it) => it.checkVisibility({ opacityProperty: true }));
  const microphone = await phone.key("Tap to speak");
  await phone.press(microphone);
  // There stands what the finger can choose.
  await expect.poll(isSeen).toBe(false);
  await phone.lift();
  await phone.keyboard.getByText("Release to cancel").waitFor({ state: "detached" });
  expect(await isSeen()).toBe(true);

  await phone.tap(microphone);
  await phone.keyboard.getByText("Tap again to finish").waitFor();
  await phone.tap(await getCenter(phone.keyboard.getByTestId("close-notice")));
  await expect.poll(() => message.count()).toBe(0);
});

it.each([
  ["without anything to show", { type: "info", android: {} }],
  ["that cannot be drawn", { type: "info", android: { display: { title: { en: "Hello" } } } }],
])("survives a message %s", async (_, importantNotification) => {
  const phone = await openPhone();
  await write(phone, { importantNotification });
  await phone.showPage(1);
  await phone.tap(await phone.key("T"));
  await expect.poll(() => phone.text()).toBe("T");
});

it("opens web pages and the main app from a message's button, and no other link", async () => {
  const phone = await openPhone();
  const links = [
    "tel:*21*0900555#",
    "intent:#Intent;end",
    "http://other.example/",
    "talvoran://home",
  ];
  for (const value of links) {
    const display = { title: `Your plan has ended: ${value}` };
    const renew = { text: "Renew", action: { type: "url", value } };
    await write(phone, {
      importantNotification: { type: "info", android: { display, actions: { primary: renew } } },
    });
    await phone.keyboard.getByText(display.title).waitFor();
    await phone.tap(await getCenter(phone.keyboard.getByText(renew.text)));
    await expect.poll(() => stored(phone, "importantNotification")).toBeNull();
    await phone.page.evaluate(() => window.phone.keyboard.hide());
    await phone.settled(".keyboard");
  }
  const opened = await phone.page.evaluate(() =>
    window.phone.log().filter(({ name }) => name === "KeyboardServiceModule.openURL"),
  );
  expect(opened.map(({ detail }) => detail)).toEqual([["talvoran://home"]]);
});
