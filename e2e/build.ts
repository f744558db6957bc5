import { spawn } from "node:child_process";
import { once } from "node:events";
import { chromium } from "playwright-core";
import { BROWSER } from "./PhoneInBrowser";

/** Every browser test uses the same build of the page, or the one with the contact sheet. */
export default async function setup(): Promise<() => Promise<void>> {
  const [browser] = await Promise.all([
    chromium.launchServer(BROWSER),
    build("scripts/build-web.ts"),
    build("e2e/contactSheet/build.ts"),
  ]);
  process.env.SHARED_BROWSER = browser.wsEndpoint();
  return () => browser.close();
}

/** In a process of its own: the test runner's environment asks for a development build. */
async function build(script: string): Promise<void> {
  const building = spawn(process.execPath, ["--import", "tsx", script], {
    stdio: "inherit",
    env: { ...process.env, NODE_ENV: "production" },
  });
  const [code] = await once(building, "exit");
  if (code !== 0) throw new Error(`${script} has failed.`);
}
