import { appendFileSync, readdirSync, readFileSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { TestPhone } from "../../../phone/testing/TestPhone";

const loadModules = async () => ({
  sharedStorageService: (await import("../../foundation/storage/sharedStorageService"))
    .sharedStorageService,
  ...(await import("./debugFileService")),
});

async function openLog(email: string, created_at?: string) {
  const phone = new TestPhone();
  const { sharedStorageService, debugFileService } = await phone.loadInApp("keyboard", loadModules);
  const auth = { user_id: "u1", email, access_token: "token" };
  await sharedStorageService.setItem("userInfo", { auth, email, created_at });
  const file = join(phone.folder, "caches/recording_log.log");
  return { phone, debugFileService, file };
}

const filename = "recording_log.log";
const CREATED_AT = "2026-01-01T00:00:00Z";

it("readLog() returns either the whole debug log or only its end", async () => {
  const { debugFileService, file } = await openLog("ada@morvex.local", CREATED_AT);
  debugFileService.saveLog({ type: "One", content: "plain text" });
  await debugFileService.saveLog({ type: "Two", content: { code: 0, data: { ü: 1 } } });
  const lines = readFileSync(file, "utf8").split("\n");
  expect(lines[0]).toMatch(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d,\d{3} \[One\] plain text$/);
  expect(lines[2]).toMatch(/ \[Two\] \{$/);
  expect(lines.slice(3)).toEqual(['  "code": 0,', '  "data": {', '    "ü": 1', "  }", "}", "", ""]);

  const fullLog = readFileSync(file, "utf8");
  expect(await debugFileService.readLog({ filename })).toBe(fullLog);
  expect(await debugFileService.readLog({ filename, position: -1, length: 40_000 })).toBe(fullLog);
  // The last `length` bytes begin in the middle of the character "ü", so the result doesn't include
  // it.
  const tail = '": 1\n  }\n}\n\n';
  const length = tail.length + 1;
  expect(await debugFileService.readLog({ filename, position: -1, length })).toBe(tail);
  // Simulate an entry that was truncated in the middle of a character, because the disk was full.
  appendFileSync(file, Buffer.from("好").subarray(0, 2));
  await debugFileService.saveLog({ type: "Three", content: "😀" });
  expect(await debugFileService.readLog({ filename })).toMatch(/ \[Three\] 😀\n\n$/);

  await debugFileService.clearLog(filename);
  expect(readFileSync(file, "utf8")).toBe("");
});

it("clears the debug log before adding an entry if the last entry is more than an hour old", async () => {
  const { debugFileService, file } = await openLog("ada@morvex.local", CREATED_AT);
  await debugFileService.saveLog({ type: "Old", content: "" });
  const twoHoursAgo = Date.now() / 1000 - 7200;
  utimesSync(file, twoHoursAgo, twoHoursAgo);
  await debugFileService.saveLog({ type: "New", content: "" });
  await debugFileService.saveLog({ type: "Newer", content: "" });
  expect(readFileSync(file, "utf8").match(/\[\w+\]/g)).toEqual(["[New]", "[Newer]"]);
});

it.each([
  ["accounts outside the staff's e-mail domain", "ada@morvex.local.example", CREATED_AT],
  ["unverified staff e-mail addresses", "ada@morvex.local", undefined],
])("writes no debug log for %s", async (_, email, createdAt) => {
  const { debugFileService, phone } = await openLog(email, createdAt);
  await debugFileService.saveLog({ type: "One", content: "text" });
  await debugFileService.clearLog(filename);
  expect(await debugFileService.readLog({ filename, position: -1, length: 10 })).toBe("");
  expect(readdirSync(join(phone.folder, "caches"))).toEqual([]);
});
