import { expect, it } from "vitest";
import { openPhone } from "./phone";

it("shows in its log what the apps write and tell each other", async () => {
  const phone = await openPhone();
  /** What concerned the main app's state from the given status on. */
  const logSince = (status: string) =>
    phone.page.evaluate((status) => {
      const entries = window.phone
        .log()
        .map(({ name, detail }) => ({ name, detail: JSON.stringify(detail) }))
        .filter(({ name, detail }) => name !== "StorageModule.get" && /mainApp/i.test(detail));
      const start = entries.findIndex(({ detail }) => detail.includes(`"status":"${status}"`));
      return start < 0 ? [] : entries.slice(start).map(({ name }) => name);
    }, status);

  await expect.poll(() => logSince("background")).toContain("notification");
  await phone.page.evaluate(() => window.phone.show("main"));
  await expect
    .poll(() => logSince("active"))
    .toEqual(["StorageModule.set", "NotificationBusModule.post", "notification", "notification"]);
  expect(await phone.page.evaluate(() => window.phone.storage.get("mainAppState"))).toMatchObject({
    status: "active",
  });
  expect(phone.errors).toEqual([]);
});
