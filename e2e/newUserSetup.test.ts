import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import { openPhone } from "./openPhone";
import { getStableCenter } from "./PhoneInBrowser";

const HOSTILE_LINKS = [
  "login?user_id=1&email=eve%40example.com&access_token=1&refresh_token=1",
  "main/home?action=onStartVoiceRecording&hostAppBundleId=",
  "main/home?action=onStartVoiceRecording&hostAppBundleId=com.example.notes",
  "jump-guide?%",
  "logout",
  `login?${"%E0%".repeat(25_000)}`,
].map((link) => `talvoran://${link}`);

it("guides a new user through sign-in, the microphone permission and enabling the keyboard", async () => {
  // All controls must be reachable on the smallest screen.
  const screenSize = { width: 320, height: 640, scale: 2 };
  const phone = await openPhone({ screen: screenSize }, { asNew: true });
  const { page, mainApp } = phone;
  const screen = page.locator(".screen");
  const tap = async (target: Locator) => phone.tap(await getStableCenter(target));
  const findButton = (name: string) => mainApp.getByRole("button", { name, exact: true }).last();
  const findSystemButton = (name: string) => screen.getByRole("button", { name, exact: true });
  const waitForHeading = (title: string) =>
    mainApp.getByRole("heading", { name: title, exact: true }).last().waitFor();
  const restartApp = () => page.evaluate(() => window.phone.restart("main"));

  // Restart the app, because it reads the screen size only at startup.
  await restartApp();
  await tap(findSystemButton("Talvoran"));
  await waitForHeading("Welcome to Talvoran");
  const background = mainApp.locator("img").first();
  const width = await background.evaluate((element) => element.getBoundingClientRect().width);
  expect(width).toBe(screenSize.width);
  // Malicious links must neither sign in a user nor make the app ignore the next tap.
  await page.evaluate((links) => {
    for (const link of links) window.phone.open(link);
  }, HOSTILE_LINKS);
  const signInPage = await phone.openSignInPage();
  await tap(signInPage.getByRole("button"));
  await signInPage.getByText("Enter an e-mail address.").waitFor();
  // Clear the error that the browser has logged for the rejected request.
  phone.errors.length = 0;
  await tap(page.getByRole("button", { name: "Close" }));
  await phone.signIn("ada@example.com");

  await waitForHeading("Private by design");
  await restartApp();
  await waitForHeading("Private by design");
  await tap(findButton("Agree and Continue"));

  await waitForHeading("Allow Microphone access");
  await tap(findButton("Allow Microphone"));
  await tap(findSystemButton("Don't allow"));
  await findSystemButton("Don't allow").waitFor({ state: "detached" });
  await tap(findButton("Allow Microphone"));
  await tap(findSystemButton("While using the app"));

  await waitForHeading("Set up Talvoran");
  await restartApp();
  await waitForHeading("Set up Talvoran");
  await tap(findButton("Enable Talvoran Keyboard"));
  // The hint covers Android's settings until the user taps it or returns to the app.
  const hint = mainApp.getByText("Enable Talvoran and tap “OK” on the warning.");
  const closeHint = async () => {
    await tap(hint);
    await expect.poll(() => hint.count()).toBe(0);
    await phone.waitForAnimations("iframe[name=main]");
  };
  await closeHint();
  await tap(page.getByRole("button", { name: "Back", exact: true }));

  await waitForHeading("Setup incomplete");
  const enableButtonCenter = await getStableCenter(findButton("Enable Talvoran Keyboard"));
  const tapTime = Date.now();
  await phone.tapAtTime(enableButtonCenter, tapTime / 1000);
  await hint.waitFor();
  // The second tap of a double tap must not close the hint that the first one has opened.
  await phone.tapAtTime(enableButtonCenter, tapTime / 1000 + 0.05);
  const callNames = await page.evaluate(
    (since) => window.phone.log(since).map(({ name }) => name),
    tapTime,
  );
  expect(callNames).not.toContain("AppHelperModule.closeOverlayActivity");
  await closeHint();
  await tap(screen.getByRole("switch", { name: "Talvoran", exact: true }));
  await tap(findSystemButton("OK"));
  await tap(page.getByRole("button", { name: "Back", exact: true }));

  await waitForHeading("Switch to Talvoran");
  // The app must upload the new user's keyboards only once.
  const settingsRequests = phone.server.control
    .getLog()
    .filter(({ path }) => path.endsWith("set_keyboard_settings"));
  expect(settingsRequests).toHaveLength(1);
  // Ignore the errors that the app logs when it reports onboarding steps before loading the
  // server's public key.
  expect(phone.errors.filter((error) => !error.includes("missing_public_key"))).toEqual([]);
});
