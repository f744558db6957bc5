import { setTimeout } from "node:timers/promises";
import { getStableCenter, type PhoneInBrowser, startPhone } from "../e2e/PhoneInBrowser";
import { goal, rounds, summary } from "./report";

const TIMES = rounds(12);

/** What newcomers wait for: the logo at the start, and the page after the website's. */
export default async function signIn(): Promise<void> {
  const phone = await startPhone({}, { asNew: true });
  await phone.page.evaluate(() => window.phone.show("main"));
  const logo: number[] = [];
  const entering: number[] = [];
  for (let time = 0; time < TIMES; time++) {
    logo.push(await logoOfFreshStart(phone));
    entering.push(await enter(phone, `newcomer${time}@example.com`));
    await phone.page.evaluate(() => window.phone.storage.set("userInfo", null));
  }
  const figure = (times: number[]) => {
    const { median, p95 } = summary(times);
    return `${median.toFixed(0)}, 95th ${p95.toFixed(0)} ms`;
  };
  goal("the logo at a fresh start", figure(logo), "300 ms");
  goal("from the sign-in link to the next page", figure(entering), "350 ms and the server's time");
  await phone.close();
}

/** From its first picture to that of the page after it. */
const logoOfFreshStart = (phone: PhoneInBrowser) =>
  phone.page.evaluate(async () => {
    await window.phone.restart("main");
    const { main } = window.frames as unknown as { main: Window };
    const picture = () => new Promise(requestAnimationFrame);
    while (!main.document.querySelector(".root > *")) await picture();
    const start = performance.now();
    while (!main.document.querySelector("[role=heading]")) await picture();
    return performance.now() - start;
  });

async function enter(phone: PhoneInBrowser, email: string): Promise<number> {
  const { page, main, server } = phone;
  await phone.tap(
    await getStableCenter(main.getByRole("button", { name: "Continue with email" }).last()),
  );
  await page.frameLocator(".web-page iframe").getByRole("textbox").waitFor();
  // The start has ended, with all that goes on beside it.
  await setTimeout(500);
  return page.evaluate(async (link) => {
    const start = performance.now();
    window.phone.open(link);
    const { main } = window.frames as unknown as { main: Window };
    const isThere = () =>
      [...main.document.querySelectorAll("[role=heading]")].some(
        ({ textContent }) => textContent === "Private by design",
      );
    while (!isThere()) await new Promise(requestAnimationFrame);
    return performance.now() - start;
  }, server.signIn({ email }).link);
}
