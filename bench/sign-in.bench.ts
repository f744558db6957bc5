import { setTimeout } from "node:timers/promises";
import { getStableCenter, launchPhone, type PhoneInBrowser } from "../e2e/PhoneInBrowser";
import { getRepetitionCount, printResult, summarizeTimes } from "./report";

const ROUNDS = getRepetitionCount(12);

/**
 * Measures how long a new user waits for the first screen when the app starts, and for the next
 * screen after sign-in.
 */
export default async function benchmarkSignIn(): Promise<void> {
  const phone = await launchPhone({}, { asNew: true });
  await phone.page.evaluate(() => window.phone.show("main"));
  const logoTimes: number[] = [];
  const signInTimes: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    logoTimes.push(await measureLogoDuration(phone));
    signInTimes.push(await measureSignIn(phone, `newcomer${round}@example.com`));
    await phone.page.evaluate(() => window.phone.storage.set("userInfo", null));
  }
  const formatTimes = (times: number[]) => {
    const { median, p95 } = summarizeTimes(times);
    return `${median.toFixed(0)} ms, p95 ${p95.toFixed(0)} ms`;
  };
  printResult("from the logo to the first page", formatTimes(logoTimes), "300 ms");
  printResult(
    "from the sign-in link to the next page",
    formatTimes(signInTimes),
    "350 ms + the server's time",
  );
  await phone.close();
}

/** Measures the time from the first frame of the logo to the first frame of the next screen. */
const measureLogoDuration = (phone: PhoneInBrowser) =>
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
  // Let the app finish its background work at startup.
  await setTimeout(500);
  return page.evaluate(async (link) => {
    const start = performance.now();
    window.phone.open(link);
    const { main } = window.frames as unknown as { main: Window };
    const isNextPageVisible = () =>
      [...main.document.querySelectorAll("[role=heading]")].some(
        ({ textContent }) => textContent === "Private by design",
      );
    while (!isNextPageVisible()) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  }, server.signIn({ email }).link);
}
