import { fork } from "node:child_process";
import { once } from "node:events";
import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { unzipSync } from "fflate";
import { expect, it } from "vitest";
import { TestPhone } from "../testing/TestPhone";
import { DataFolder } from "./DataFolder";
import { StartupError } from "./StartupError";

const loadModules = async () => ({
  storage: (await import("../../src/foundation/native/StorageModule")).StorageModule,
  bus: (await import("../../src/foundation/native/NotificationBusModule")).NotificationBusModule,
  files: (await import("../../src/foundation/native/FileSystemModule")).FileSystemModule,
  onNativeEvent: (await import("../../src/foundation/native/events")).onNativeEvent,
});

it("the keyboard can read a value that the main app stored just before notifying the keyboard", async () => {
  const phone = new TestPhone();
  const main = await phone.loadInApp("main", loadModules);
  const keyboard = await phone.loadInApp("keyboard", loadModules);
  const received: unknown[] = [];
  keyboard.onNativeEvent("notification", async ({ name }) => {
    received.push(name, (await keyboard.storage.get("shared", ["userInfo"])).userInfo);
  });
  await main.storage.set("shared", { userInfo: { name: "Ada", tags: [1, null] } });
  await main.bus.post("onUserInfoUpdate");
  await expect.poll(() => received).toEqual(["onUserInfoUpdate", { name: "Ada", tags: [1, null] }]);
});

it("doesn't lose saved values when the process is killed", async () => {
  const phone = new TestPhone();
  const child = fork(join(import.meta.dirname, "../testing/writeUntilKilled.ts"), [phone.folder], {
    execArgv: ["--import", "tsx"],
  });
  let acknowledged = 0;
  child.on("message", (count: number) => {
    acknowledged = count;
    if (count >= 200) child.kill("SIGKILL");
  });
  await once(child, "exit");
  const data = new DataFolder(phone.folder);
  expect(acknowledged).toBeGreaterThanOrEqual(200);
  expect(data.get("shared", "count")).toBeGreaterThanOrEqual(acknowledged);
});

it("throws an error that names the file if a stored value is corrupt", () => {
  const phone = new TestPhone();
  writeFileSync(join(phone.folder, "storage/shared/userInfo.json"), '{"half');
  expect(() => new DataFolder(phone.folder)).toThrow(StartupError);
  expect(() => new DataFolder(phone.folder)).toThrow("userInfo.json");
});

it("refuses to use a data folder that contains unrelated files", () => {
  const folder = join(new TestPhone().folder, "storage");
  expect(() => new DataFolder(folder)).toThrow(StartupError);
  expect(readdirSync(folder)).toHaveLength(2);
});

it("refuses to use a data folder that another simulator is using", () => {
  const phone = new TestPhone();
  const address = "http://localhost:4500";
  new DataFolder(phone.folder).lock(address);
  expect(() => new DataFolder(phone.folder).lock("http://localhost:4501")).toThrow(address);
});

it("prevents the apps from accessing files outside their folders", async () => {
  const phone = new TestPhone();
  const { files } = await phone.loadInApp("main", loadModules);
  const { documents } = files.getConstants();
  await files.makeFolder(`${documents}/audio/one`);
  await files.write(`file://${documents}/audio/one/a b.txt`, "text");
  expect(new TextDecoder().decode(await files.read(`${documents}/audio/one/a b.txt`, 1, 2))).toBe(
    "ex",
  );
  await files.zip(`${documents}/audio`, `${documents}/audio.zip`);
  const { "one/a b.txt": zippedFile } = unzipSync(await files.read(`${documents}/audio.zip`));
  expect(new TextDecoder().decode(zippedFile)).toBe("text");
  await expect(files.read(`${documents}/../../../etc/passwd`)).rejects.toThrow("outside");
  await expect(files.write("/tmp/elsewhere.txt", "x")).rejects.toThrow("outside");
  await expect(files.remove(documents)).rejects.toThrow("cannot be deleted");
});
