import { expect, it } from "vitest";
import { openPhone } from "./openPhone";

it("the simulator logs the apps' storage writes and the events between the two apps", async () => {
  const phone = await openPhone();
  /**
   * Returns the names of the log entries about `mainAppState`, starting with its change to
   * `firstStatus`.
   */
  const getLogNames = (firstStatus: string) =>
    phone.page.evaluate((firstStatus) => {
      const entries = window.phone
        .log()
        .map(({ name, detail }) => ({ name, detail: JSON.stringify(detail) }))
        .filter(({ name, detail }) => name !== "StorageModule.get" && /mainApp/i.test(detail));
      const startIndex = entries.findIndex(({ detail }) =>
        detail.includes(`"status":"${firstStatus}"`),
      );
      return startIndex < 0 ? [] : entries.slice(startIndex).map(({ name }) => name);
    }, firstStatus);

  await expect.poll(() => getLogNames("background")).toContain("notification");
  await phone.page.evaluate(() => window.phone.show("main"));
  await expect
    .poll(() => getLogNames("active"))
    .toEqual(["StorageModule.set", "NotificationBusModule.post", "notification", "notification"]);
  expect(await phone.page.evaluate(() => window.phone.storage.get("mainAppState"))).toMatchObject({
    status: "active",
  });
  expect(phone.errors).toEqual([]);
});
