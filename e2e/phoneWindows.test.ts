import { expect, it } from "vitest";
import { CONTACT_SHEET_FOLDER } from "./contactSheet/build";

import { getStableCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";

it("opens what lies over the app or beside it, and comes back from there", async () => {
  const phone = await openPhone({}, { webFolder: CONTACT_SHEET_FOLDER });
  const { page, main } = phone;
  await page.evaluate(() => window.phone.show("main"));
  await main
    .locator("body")
    .evaluate(() => window.app.navigationRef.navigate("AccountSettings" as never));
  const tap = async (text: string) =>
    phone.tap(await getStableCenter(main.getByText(text, { exact: true })));
  const front = () => page.locator(".phone").getAttribute("data-front");
  const back = () => page.getByLabel("Back", { exact: true }).click();

  // The website sends whoever has signed in back by a link, which only its own page can do.
  await tap("Sign in");
  const website = page.frameLocator(".web-page iframe");
  await page.getByRole("heading", { name: "Sign in" }).waitFor();
  await page.evaluate(() => window.postMessage({ link: "talvoran://evil" }, "*"));
  await website.getByLabel("E-mail address").fill("bea@example.com");
  // A page that has just loaded may not hear its first touch.
  await website.getByText("Continue").dispatchEvent("click");
  const links = () =>
    page.evaluate(() =>
      window.phone
        .log()
        .filter(({ name }) => name === "url")
        .map(({ detail }) => (detail as { url: string }).url.split("?")[0]),
    );
  await expect.poll(links).toEqual(["talvoran://login"]);
  await back();
  await page.locator(".web-page").waitFor({ state: "detached" });
  // The browser lets only a page copy that has the focus.
  await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(true);
  await page.evaluate(() => window.phone.set({ online: false }));
  await tap("Sign in");
  await website.getByText("This phone has no network.").waitFor();
  await back();
  await page.locator(".web-page").waitFor({ state: "detached" });
  await page.evaluate(() => window.phone.set({ online: true }));

  await tap("Keyboards");
  await expect.poll(front).toBe("settings");
  await page.getByRole("switch", { name: "Talvoran", exact: true }).click();
  await back();
  await expect.poll(front).toBe("main");

  await tap("Share");
  await page.getByText("what was said").waitFor();
  await page.getByText("Close", { exact: true }).click();

  const title = await getStableCenter(main.getByText("Sign in", { exact: true }));
  await phone.press(title);
  for (let step = 1; step <= 20; step++) await phone.slide({ x: title.x, y: title.y + 10 * step });
  await phone.lift();
  await main.getByText("Pulled 1, not small yet").waitFor();

  await tap("Small window");
  await expect.poll(front).toBe("home");
  await phone.tap(await getStableCenter(main.locator("video").last()));
  await expect.poll(front).toBe("main");
  await main.getByText("Pulled 1, back from the corner").waitFor();
  expect(phone.errors).toEqual([]);
});
