import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import type { SettingsChange } from "../phone/contract";
import { type PhoneInBrowser, type PhoneKind, startPhone } from "./PhoneInBrowser";

const FAILURES = ".build/failures";

/** A phone for one test; when that fails, its last picture stays behind. */
export async function openPhone(
  settings?: SettingsChange,
  kind?: PhoneKind,
): Promise<PhoneInBrowser> {
  const phone = await startPhone(settings, kind);
  onTestFinished(async ({ task }) => {
    if (task.result?.state === "fail") {
      mkdirSync(FAILURES, { recursive: true });
      const path = join(FAILURES, `${task.name.replace(/\W+/g, "-")}.png`);
      await phone.page.screenshot({ path, timeout: 5000 }).catch(() => {});
      console.error(`Picture of the failure: ${path}`, ...phone.errors);
    }
    await phone.close();
  });
  return phone;
}
