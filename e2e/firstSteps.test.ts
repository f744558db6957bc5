import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import { getStableCenter } from "./PhoneInBrowser";
import { openPhone } from "./phone";

const HOSTILE_LINKS = [
  "login?user_id=1&email=eve%40example.com&access_token=1&refresh_token=1",
  "main/home?action=onStartVoiceRecording&hostAppBundleId=",
  "main/home?action=onStartVoiceRecording&hostAppBundleId=com.example.notes",
  "jump-guide?%",
  "logout",
  `login?${"%E0%".repeat(25_000)}`,
].map((link) => `talvoran://${link}`);

it("takes a newcomer from the icon to the first exercise", async () => {
  // Everything must be in reach on the smallest screen.
  const screenSize = { width: 320, height: 640, scale: 2 };
  const phone = await openPhone({ screen: screenSize }, { asNew: true });
  const { page, main } = phone;
  const screen = page.locator(".screen");
  const tap = async (target: Locator) => phone.tap(await getStableCenter(target));
  const button = (name: string) => main.getByRole("button", { name, exact: true }).last();
  const system = (name: string) => screen.getByRole("button", { name, exact: true });
  const shows = (title: string) =>
    main.getByRole("heading", { name: title, exact: true }).last().waitFor();
  const restart = () => page.evaluate(() => window.phone.restart("main"));

  // The app reads the screen's size when it starts.
  await restart();
  await tap(system("Talvoran"));
  await shows("Welcome to Talvoran");
  const background = main.locator("img").first();
  const width = await background.evaluate((picture) => picture.getBoundingClientRect().width);
  expect(width).toBe(screenSize.width);
  // No web page gets anybody in, or keeps them from the next tap.
  await page.evaluate((links) => {
    for (const link of links) window.phone.open(link);
  }, HOSTILE_LINKS);
  const website = await phone.openWebsite();
  await tap(website.getByRole("button"));
  await website.getByText("Enter an e-mail address.").waitFor();
  // The browser speaks of the refusal too.
  phone.errors.length = 0;
  await tap(page.getByRole("button", { name: "Close" }));
  await phone.signIn("ada@example.com");

  await shows("Private by design");
  await restart();
  await shows("Private by design");
  await tap(button("Agree and Continue"));

  await shows("Allow Microphone access");
  await tap(button("Allow Microphone"));
  await tap(system("Don't allow"));
  await system("Don't allow").waitFor({ state: "detached" });
  await tap(button("Allow Microphone"));
  await tap(system("While using the app"));

  await shows("Set up Talvoran");
  await restart();
  await shows("Set up Talvoran");
  await tap(button("Enable Talvoran Keyboard"));
  // The hint lies over the system's own page, until somebody touches it.
  const hint = main.getByText("Enable Talvoran and tap “OK” on the warning.");
  const closeHint = async () => {
    await tap(hint);
    await expect.poll(() => hint.count()).toBe(0);
    await phone.settled("iframe[name=main]");
  };
  await closeHint();
  await tap(page.getByRole("button", { name: "Back", exact: true }));

  await shows("Setup incomplete");
  const enable = await getStableCenter(button("Enable Talvoran Keyboard"));
  const time = Date.now();
  await phone.tapAt(enable, time / 1000);
  await hint.waitFor();
  // A double tap does not take away what its first half has brought.
  await phone.tapAt(enable, time / 1000 + 0.05);
  const calls = await page.evaluate(
    (since) => window.phone.log(since).map(({ name }) => name),
    time,
  );
  expect(calls).not.toContain("AppHelperModule.closeOverlayActivity");
  await closeHint();
  await tap(screen.getByRole("switch", { name: "Talvoran", exact: true }));
  await tap(system("OK"));
  await tap(page.getByRole("button", { name: "Back", exact: true }));

  await shows("Switch to Talvoran");
  // Their first keyboards went to the server, and it was not asked again and again.
  const writes = phone.server.control
    .log()
    .filter(({ path }) => path.endsWith("set_keyboard_settings"));
  expect(writes).toHaveLength(1);
  // What newcomers see is reported from the first moment, before the server's key is there.
  expect(phone.errors.filter((error) => !error.includes("missing_public_key"))).toEqual([]);
});
