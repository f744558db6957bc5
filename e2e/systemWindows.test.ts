import { expect, it } from "vitest";
import { openPhone } from "./openPhone";

import { getStableCenter } from "./PhoneInBrowser";
import { TEST_PAGES_BUILD_FOLDER } from "./testPages/build";

it("the user can return to the main app from web pages, Android's settings and the share sheet", async () => {
  const phone = await openPhone({}, { webBuildFolder: TEST_PAGES_BUILD_FOLDER });
  const { page, mainApp } = phone;
  await page.evaluate(() => window.phone.show("main"));
  await mainApp
    .locator("body")
    .evaluate(() => window.testApi.navigationRef.navigate("AccountSettings" as never));
  const tap = async (text: string) =>
    phone.tap(await getStableCenter(mainApp.getByText(text, { exact: true })));
  const getForegroundApp = () => page.locator(".phone").getAttribute("data-front");
  const goBack = () => page.getByLabel("Back", { exact: true }).click();

  // Only the sign-in page may send links to the app, so the simulator must ignore the link that the
  // test sends from the simulator's own page.
  await tap("Sign in");
  const signInPage = page.frameLocator(".web-page iframe");
  await page.getByRole("heading", { name: "Sign in" }).waitFor();
  await page.evaluate(() => window.postMessage({ link: "talvoran://evil" }, "*"));
  await signInPage.getByLabel("E-mail address").fill("bea@example.com");
  // Click without a touch, because a page that has just loaded may miss its first touch.
  await signInPage.getByText("Continue").dispatchEvent("click");
  const getOpenedLinks = () =>
    page.evaluate(() =>
      window.phone
        .log()
        .filter(({ name }) => name === "url")
        .map(({ detail }) => (detail as { url: string }).url.split("?")[0]),
    );
  await expect.poll(getOpenedLinks).toEqual(["talvoran://login"]);
  await goBack();
  await page.locator(".web-page").waitFor({ state: "detached" });
  // The simulator's page must regain the focus, because browsers let only a focused page copy text.
  await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(true);
  await page.evaluate(() => window.phone.set({ online: false }));
  await tap("Sign in");
  await signInPage.getByText("This phone has no network.").waitFor();
  await goBack();
  await page.locator(".web-page").waitFor({ state: "detached" });
  await page.evaluate(() => window.phone.set({ online: true }));

  await tap("Keyboards");
  await expect.poll(getForegroundApp).toBe("settings");
  const keyboardSwitch = page.getByRole("switch", { name: "Talvoran", exact: true });
  await keyboardSwitch.click();
  await keyboardSwitch.click();
  await page.getByText("OK", { exact: true }).click();
  await keyboardSwitch.and(page.locator('[aria-checked="true"]')).waitFor();
  // As on Android, the user has to select the keyboard again after enabling it.
  const selectionSwitch = page.getByRole("switch", { name: "Talvoran keyboard" });
  expect(await selectionSwitch.getAttribute("aria-checked")).toBe("false");
  await goBack();
  await expect.poll(getForegroundApp).toBe("main");

  await tap("Share");
  await page.getByText("what was said").waitFor();
  await page.getByText("Close", { exact: true }).click();

  const signInCenter = await getStableCenter(mainApp.getByText("Sign in", { exact: true }));
  await phone.touchDown(signInCenter);
  for (let step = 1; step <= 20; step++)
    await phone.touchMove({ x: signInCenter.x, y: signInCenter.y + 10 * step });
  await phone.touchUp();
  await mainApp.getByText("Refreshes: 1, picture in picture: not opened").waitFor();

  await tap("Picture in picture");
  await expect.poll(getForegroundApp).toBe("home");
  await phone.tap(await getStableCenter(mainApp.locator("video").last()));
  await expect.poll(getForegroundApp).toBe("main");
  await mainApp.getByText("Refreshes: 1, picture in picture: closed").waitFor();
  expect(phone.errors).toEqual([]);
});
