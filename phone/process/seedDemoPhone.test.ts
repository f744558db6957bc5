import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { startTalvoranServer } from "../../server/startTalvoranServer";
import { DataFolder } from "./DataFolder";
import { seedDemoPhone } from "./seedDemoPhone";

it("doesn't add the demo account to a simulator that was reset for a new user", async () => {
  const folder = mkdtempSync(join(tmpdir(), "phone-"));
  const server = await startTalvoranServer();
  onTestFinished(async () => {
    await server.close();
    rmSync(folder, { recursive: true });
  });
  const startPhone = async () => {
    const data = new DataFolder(folder);
    await seedDemoPhone(data, server);
    return data.get("shared", "userInfo") !== null;
  };
  new DataFolder(folder).clear(true);
  expect([await startPhone(), await startPhone()]).toEqual([false, false]);
  new DataFolder(folder).clear();
  expect(await startPhone()).toBe(true);
});
