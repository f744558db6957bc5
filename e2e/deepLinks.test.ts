import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { openPhone } from "./openPhone";
import { getStableCenter, type PhoneInBrowser } from "./PhoneInBrowser";

const openLink = (phone: PhoneInBrowser, path: string) =>
  phone.page.evaluate((path) => window.phone.open(`talvoran://${path}`), path);

it("opening a deep link switches to the linked tab and closes open dialogs and web pages", async () => {
  const phone = await openPhone();
  const findTab = (name: string) => phone.mainApp.getByRole("tab", { name, exact: true });
  const tapButton = async (name: string) =>
    phone.tap(
      await getStableCenter(phone.mainApp.getByRole("button", { name, exact: true }).last()),
    );
  for (const _ of [1, 2, 3]) {
    await openLink(phone, "main/history");
    await expect.poll(() => findTab("History").getAttribute("aria-selected")).toBe("true");
    await phone.tap(await getStableCenter(findTab("Home")));
    await expect.poll(() => findTab("Home").getAttribute("aria-selected")).toBe("true");
  }

  await openLink(phone, "account-settings");
  await tapButton("Sign out");
  await tapButton("Deactivate account");
  const dialog = phone.mainApp.getByRole("alertdialog");
  await dialog.waitFor();
  await openLink(phone, "about");
  await dialog.waitFor({ state: "detached" });
  await tapButton("Privacy policy");
  const webPage = phone.page.locator(".web-page iframe");
  await webPage.waitFor();
  await openLink(phone, "main/history");
  await webPage.waitFor({ state: "detached" });
});

it("double-tapping the upgrade screen's button doesn't accept the terms on the next screen", async () => {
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
  const exploreButtonCenter = await getStableCenter(
    phone.mainApp.getByRole("button", { name: "Explore" }),
  );
  const tapTime = Date.now() / 1000;
  await phone.tapAtTime(exploreButtonCenter, tapTime);
  const agreeButton = phone.mainApp.getByRole("button", { name: "Agree and Continue" });
  // Simulate a busy device, where the second tap arrives only after the next screen has opened.
  await getStableCenter(agreeButton);
  await phone.page.waitForTimeout(500);
  await phone.tapAtTime(exploreButtonCenter, tapTime + 0.15);
  await phone.page.waitForTimeout(500);
  expect(await agreeButton.isVisible()).toBe(true);
  await phone.tap(await getStableCenter(agreeButton));
  await agreeButton.waitFor({ state: "detached" });
});

it("pressing Back in the microphone permission guide's help returns to the guide", async () => {
  const phone = await openPhone({ permissions: { microphone: "blocked" } });
  await phone.page.evaluate(() => window.phone.show("main"));
  const tapButton = async (name: string) =>
    phone.tap(await getStableCenter(phone.mainApp.getByRole("button", { name, exact: true })));
  await tapButton("Allow Microphone");
  await tapButton("Having trouble?");
  await phone.mainApp.getByText("Come back here to finish setup").waitFor();
  await phone.page.getByLabel("Back").first().click();
  await phone.mainApp.getByRole("button", { name: "Having trouble?" }).waitFor();
  expect(await phone.page.locator(".phone").getAttribute("data-front")).toBe("main");
});

it("enters picture-in-picture only when the user leaves the app from a screen with a guide video", async () => {
  const phone = await openPhone({ online: false });
  const { page, mainApp } = phone;
  const guideButton = mainApp.getByRole("button", { name: "Go to Settings" });
  const countPictureInPictureCalls = () =>
    page.evaluate(
      () => window.phone.log().filter(({ name }) => /enterPictureInPicture/.test(name)).length,
    );
  await page.evaluate(() => window.phone.show("main"));
  await getStableCenter(guideButton);
  await openLink(phone, "keyboard-settings");
  await getStableCenter(mainApp.getByText("Add new keyboard"));
  await page.evaluate(() => {
    window.phone.home();
    window.phone.show("main");
    window.phone.back();
  });
  await getStableCenter(guideButton);
  // Leaving the app only for a moment must not open picture-in-picture.
  await page.evaluate(() => {
    window.phone.home();
    window.phone.show("main");
  });
  await getStableCenter(guideButton);
  await page.evaluate(() => window.phone.home());
  await expect.poll(countPictureInPictureCalls).toBeGreaterThan(0);
  expect(await countPictureInPictureCalls()).toBe(1);
});

it("closes the floating setup hint even if the user returns from Android's settings immediately", async () => {
  const phone = await openPhone({ keyboardEnabled: false, keyboardActive: false });
  const { page, mainApp } = phone;
  await page.evaluate(() => window.phone.show("main"));
  const enableButtonCenter = await getStableCenter(
    mainApp.getByRole("button", { name: "Enable Talvoran Keyboard" }),
  );
  const appReturn = page.evaluate(async () => {
    const phoneElement = document.querySelector(".phone");
    while (phoneElement?.getAttribute("data-front") !== "settings") {
      await new Promise((resolve) => setTimeout(resolve, 0));
    }
    window.phone.show("main");
  });
  await phone.tap(enableButtonCenter);
  await appReturn;
  await mainApp.getByText("Setup incomplete").waitFor();
  expect(await mainApp.getByText("Enable Talvoran and tap").count()).toBe(0);
});

it("the sign-in page refuses to load in another site's iframe", async () => {
  const phone = await openPhone();
  const signInUrl = `${phone.server.url}/login/email?client_scheme=talvoran%3A%2F%2Flogin`;
  const otherServer = createServer((_, response) => {
    response.setHeader("Content-Type", "text/html");
    response.end(`<iframe src="${signInUrl}"></iframe>`);
  });
  await new Promise<void>((resolve) => otherServer.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => void otherServer.close());
  const page = await phone.page.context().newPage();
  await page.goto(`http://localhost:${(otherServer.address() as AddressInfo).port}`);
  expect(await page.frameLocator("iframe").locator("form").count()).toBe(0);
  await page.goto(signInUrl);
  expect(await page.locator("form").count()).toBe(1);
});
