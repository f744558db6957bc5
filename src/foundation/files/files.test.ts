import { expect, test, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/phone";

const load = async () => ({
  files: (await import("../native/FileSystemModule")).FileSystemModule,
  ...(await import("./copyFileToTarget")),
  ...(await import("./getDirectorySize")),
});

/** A recording of 35 bytes: two files, and one in a folder. */
async function makeRecording() {
  const apps = await new TestPhone().run("main", load);
  const { documents, temporary } = apps.files.getConstants();
  const recording = `${documents}/audio/one`;
  await apps.files.makeFolder(`${recording}/clips`);
  await apps.files.write(`${recording}/a`, "a".repeat(10));
  await apps.files.write(`${recording}/b`, "b".repeat(20));
  await apps.files.write(`${recording}/clips/1`, "12345");
  return { ...apps, recording, temporary };
}

test("a folder is copied whole, a file into a folder that does not exist yet", async () => {
  const { files, copyFileToTarget, getDirectorySize, recording, temporary } = await makeRecording();
  await copyFileToTarget(recording, `${temporary}/share`);
  expect(await getDirectorySize(`${temporary}/share`)).toBe(35);
  await copyFileToTarget(`${recording}/clips/1`, `${temporary}/new/folder/clip`);
  expect(new TextDecoder().decode(await files.read(`${temporary}/new/folder/clip`))).toBe("12345");

  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  await expect(copyFileToTarget(`${recording}/none`, `${temporary}/x`)).rejects.toThrow();
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

test.each([1, 2, 5])("a folder's size, %i entries at a time", async (concurrency) => {
  const { getDirectorySize, recording } = await makeRecording();
  expect(await getDirectorySize(recording, { concurrency })).toBe(35);
});

test("what cannot be measured counts 0", async () => {
  const { getDirectorySize, recording } = await makeRecording();
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(await getDirectorySize(`${recording}/none`)).toBe(0);
  expect(await getDirectorySize(`${recording}/a`)).toBe(0);
  expect(await getDirectorySize(recording, { signal: AbortSignal.abort() })).toBe(0);
  expect(log).toHaveBeenCalledTimes(2);
  log.mockRestore();
});

test("an abort gives the sum so far at once", async () => {
  const { files, getDirectorySize, recording } = await makeRecording();
  const page = new AbortController();
  files.stat = vi
    .fn()
    .mockResolvedValueOnce({ kind: "file", size: 10, modifiedAt: 0 })
    .mockImplementationOnce(() => {
      page.abort();
      return new Promise(() => {});
    });
  expect(await getDirectorySize(recording, { signal: page.signal, concurrency: 1 })).toBe(10);
});
