import { setTimeout } from "node:timers/promises";
import { getStableCenter, launchPhone, type PhoneInBrowser } from "../e2e/PhoneInBrowser";
import { getRoundCount, printResult, summarizeTimes } from "./report";

const ROUNDS = getRoundCount(12);

/** What newcomers wait for: the logo at the start, and the page after the website's. */
export default async function benchmarkSignIn(): Promise<void> {
  const phone = await launchPhone({}, { asNew: true });
  await phone.page.evaluate(() => window.phone.show("main"));
  const logoTimes: number[] = [];
  const signInTimes: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    logoTimes.push(await measureLogoTime(phone));
    signInTimes.push(await measureSignIn(phone, `newcomer${round}@example.com`));
    await phone.page.evaluate(() => window.phone.storage.set("userInfo", null));
  }
  const formatTimes = (times: number[]) => {
    const { median, p95 } = summarizeTimes(times);
    return `${median.toFixed(0)}, 95th ${p95.toFixed(0)} ms`;
  };
  printResult("the logo at a fresh start", formatTimes(logoTimes), "300 ms");
  printResult(
    "from the sign-in link to the next page",
    formatTimes(signInTimes),
    "350 ms and the server's time",
  );
  await phone.close();
}

/** From its first picture to that of the page after it. */
const measureLogoTime = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    await window.phone.restart("main");
    const { main } = window.frames as unknown as { main: Window };
    const waitForFrame = () => new Promise(requestAnimationFrame);
    while (!main.document.querySelector(".root > *")) await waitForFrame();
    const start = performance.now();
    while (!main.document.querySelector("[role=heading]")) await waitForFrame();
    return performance.now() - start;
  });

async function measureSignIn(phone: PhoneInBrowser, email: string): Promise<number> {
  const { page, mainApp, server } = phone;
  await phone.tap(
    await getStableCenter(mainApp.getByRole("button", { name: "Continue with email" }).last()),
  );
  await page.frameLocator(".web-page iframe").getByRole("textbox").waitFor();
  // The start has ended, with all that goes on beside it.
  await setTimeout(500);
  return page.evaluate(async (link) => {
    const start = performance.now();
    window.phone.open(link);
    const { main } = window.frames as unknown as { main: Window };
    const isPageVisible = () =>
      [...main.document.querySelectorAll("[role=heading]")].some(
        ({ textContent }) => textContent === "Private by design",
      );
    while (!isPageVisible()) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  }, server.signIn({ email }).link);
}
