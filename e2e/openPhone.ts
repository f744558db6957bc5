import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import type { SettingsChange } from "../phone/contract";
import { launchPhone, type PhoneInBrowser, type PhoneOptions } from "./PhoneInBrowser";

const FAILURE_SCREENSHOT_FOLDER = ".build/failures";

/**
 * Starts a simulated phone for the current test, and closes it afterwards. If the test fails, saves
 * a screenshot.
 */
export async function openPhone(
  settings?: SettingsChange,
  options?: PhoneOptions,
): Promise<PhoneInBrowser> {
  const phone = await launchPhone(settings, options);
  onTestFinished(async ({ task }) => {
    if (task.result?.state === "fail") {
      mkdirSync(FAILURE_SCREENSHOT_FOLDER, { recursive: true });
      const path = join(FAILURE_SCREENSHOT_FOLDER, `${task.name.replace(/\W+/g, "-")}.png`);
      await phone.page.screenshot({ path, timeout: 5000 }).catch(() => {});
      console.error(`Screenshot of the failure: ${path}`, ...phone.errors);
    }
    await phone.close();
  });
  return phone;
}
