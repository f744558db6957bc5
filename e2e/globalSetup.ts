import { spawn } from "node:child_process";
import { once } from "node:events";
import { chromium } from "playwright-core";
import { BROWSER_LAUNCH_OPTIONS } from "./PhoneInBrowser";

/**
 * Launches the browser that all tests share, and builds the simulator twice: normally and with the
 * test pages.
 */
export default async function setup(): Promise<() => Promise<void>> {
  const [browser] = await Promise.all([
    chromium.launchServer(BROWSER_LAUNCH_OPTIONS),
    runBuildScript("scripts/build-web.ts"),
    runBuildScript("e2e/testPages/build.ts"),
  ]);
  process.env.BROWSER_WS_ENDPOINT = browser.wsEndpoint();
  return () => browser.close();
}

/**
 * Runs a build script in a new process with `NODE_ENV=production`. The test runner's own
 * environment would produce a development build.
 */
async function runBuildScript(scriptPath: string): Promise<void> {
  const buildProcess = spawn(process.execPath, ["--import", "tsx", scriptPath], {
    stdio: "inherit",
    env: { ...process.env, NODE_ENV: "production" },
  });
  const [exitCode] = await once(buildProcess, "exit");
  if (exitCode !== 0) throw new Error(`${scriptPath} has failed.`);
}
