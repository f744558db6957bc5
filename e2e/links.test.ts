import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";
import { openPhone } from "./phone";

const follow = (phone: PhoneInBrowser, page: string) =>
  phone.page.evaluate((page) => window.phone.open(`talvoran://${page}`), page);

it("leads to the same tab as often as asked, and past what a page has open", async () => {
  const phone = await openPhone();
  const tab = (name: string) => phone.main.getByRole("tab", { name, exact: true });
  const press = async (name: string) =>
    phone.tap(await getStableCenter(phone.main.getByRole("button", { name, exact: true }).last()));
  for (const _ of [1, 2, 3]) {
    await follow(phone, "main/history");
    await expect.poll(() => tab("History").getAttribute("aria-selected")).toBe("true");
    await phone.tap(await getStableCenter(tab("Home")));
    await expect.poll(() => tab("Home").getAttribute("aria-selected")).toBe("true");
  }

  await follow(phone, "account-settings");
  await press("Sign out");
  await press("Deactivate account");
  const dialog = phone.main.getByRole("alertdialog");
  await dialog.waitFor();
  await follow(phone, "about");
  await dialog.waitFor({ state: "detached" });
  await press("Privacy policy");
  const website = phone.page.locator(".web-page iframe");
  await website.waitFor();
  await follow(phone, "main/history");
  await website.waitFor({ state: "detached" });
});

it("agrees to nothing that nobody has seen", async () => {
  const phone = await openPhone(
    {},
    {
      appSettings: {
        hasAllowPrivate: false,
        hasFinishOnboarding: false,
        shouldShowUpgradeIntro: true,
      },
    },
  );
  await phone.page.evaluate(() => window.phone.show("main"));
  const explore = await getStableCenter(phone.main.getByRole("button", { name: "Explore" }));
  const now = Date.now() / 1000;
  await phone.tapAt(explore, now);
  const agree = phone.main.getByRole("button", { name: "Agree and Continue" });
  // A busy phone hears of the second half only when the next page is there.
  await getStableCenter(agree);
  await phone.page.waitForTimeout(500);
  await phone.tapAt(explore, now + 0.15);
  await phone.page.waitForTimeout(500);
  expect(await agree.isVisible()).toBe(true);
  await phone.tap(await getStableCenter(agree));
  await agree.waitFor({ state: "detached" });
});

it("closes a guide's help before the app", async () => {
  const phone = await openPhone({ permissions: { microphone: "blocked" } });
  await phone.page.evaluate(() => window.phone.show("main"));
  const press = async (name: string) =>
    phone.tap(await getStableCenter(phone.main.getByRole("button", { name, exact: true })));
  await press("Allow Microphone");
  await press("Having trouble?");
  await phone.main.getByText("Come back here to finish setup").waitFor();
  await phone.page.getByLabel("Back").first().click();
  await phone.main.getByRole("button", { name: "Having trouble?" }).waitFor();
  expect(await phone.page.locator(".phone").getAttribute("data-front")).toBe("main");
});

it("takes a guide along into other apps only from its own page", async () => {
  const phone = await openPhone({ online: false });
  const { page, main } = phone;
  const guide = main.getByRole("button", { name: "Go to Settings" });
  const smallWindows = () =>
    page.evaluate(
      () => window.phone.log().filter(({ name }) => /enterPictureInPicture/.test(name)).length,
    );
  await page.evaluate(() => window.phone.show("main"));
  await getStableCenter(guide);
  await follow(phone, "keyboard-settings");
  await getStableCenter(main.getByText("Add new keyboard"));
  await page.evaluate(() => {
    window.phone.home();
    window.phone.show("main");
    window.phone.back();
  });
  await getStableCenter(guide);
  // Nor does it take those along who are back at once.
  await page.evaluate(() => {
    window.phone.home();
    window.phone.show("main");
  });
  await getStableCenter(guide);
  await page.evaluate(() => window.phone.home());
  await expect.poll(smallWindows).toBeGreaterThan(0);
  expect(await smallWindows()).toBe(1);
});

it("takes the hint for the settings away when people are back before it", async () => {
  const phone = await openPhone({ keyboardEnabled: false, keyboardActive: false });
  const { page, main } = phone;
  await page.evaluate(() => window.phone.show("main"));
  const enable = await getStableCenter(
    main.getByRole("button", { name: "Enable Talvoran Keyboard" }),
  );
  const isBack = page.evaluate(async () => {
    const front = document.querySelector(".phone");
    while (front?.getAttribute("data-front") !== "settings") {
      await new Promise((resolve) => setTimeout(resolve, 0));
    }
    window.phone.show("main");
  });
  await phone.tap(enable);
  await isBack;
  await main.getByText("Setup incomplete").waitFor();
  expect(await main.getByText("Enable Talvoran and tap").count()).toBe(0);
});

it("shows the sign-in page in no frame of another local project", async () => {
  const phone = await openPhone();
  const address = `${phone.server.url}/login/email?client_scheme=talvoran%3A%2F%2Flogin`;
  const project = createServer((_, response) => {
    response.setHeader("Content-Type", "text/html");
    response.end(`<iframe src="${address}"></iframe>`);
  });
  await new Promise<void>((resolve) => project.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void project.close());
  const page = await phone.page.context().newPage();
  await page.goto(`http://localhost:${(project.address() as AddressInfo).port}`);
  expect(await page.frameLocator("iframe").locator("form").count()).toBe(0);
  await page.goto(address);
  expect(await page.locator("form").count()).toBe(1);
});
