import { expect, test, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/TestPhone";

const loadModules = async () => ({
  fileSystem: (await import("../native/FileSystemModule")).FileSystemModule,
  ...(await import("./copyFileToTarget")),
  ...(await import("./getDirectorySize")),
});

/** Creates a recording folder with 35 bytes in three files, one of them in a subfolder. */
async function createRecordingFolder() {
  const modules = await new TestPhone().loadInApp("main", loadModules);
  const { documents, temporary } = modules.fileSystem.getConstants();
  const recordingFolder = `${documents}/audio/one`;
  await modules.fileSystem.makeFolder(`${recordingFolder}/clips`);
  await modules.fileSystem.write(`${recordingFolder}/a`, "a".repeat(10));
  await modules.fileSystem.write(`${recordingFolder}/b`, "b".repeat(20));
  await modules.fileSystem.write(`${recordingFolder}/clips/1`, "12345");
  return { ...modules, recordingFolder, temporary };
}

test("copies folders recursively, and creates missing parent folders of the target", async () => {
  const { fileSystem, copyFileToTarget, getDirectorySize, recordingFolder, temporary } =
    await createRecordingFolder();
  await copyFileToTarget(recordingFolder, `${temporary}/share`);
  expect(await getDirectorySize(`${temporary}/share`)).toBe(35);
  await copyFileToTarget(`${recordingFolder}/clips/1`, `${temporary}/new/folder/clip`);
  expect(new TextDecoder().decode(await fileSystem.read(`${temporary}/new/folder/clip`))).toBe(
    "12345",
  );

  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  await expect(copyFileToTarget(`${recordingFolder}/none`, `${temporary}/x`)).rejects.toThrow();
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

test.each([1, 2, 5])(
  "getDirectorySize() returns the total size of a folder with a concurrency of %i",
  async (concurrency) => {
    const { getDirectorySize, recordingFolder } = await createRecordingFolder();
    expect(await getDirectorySize(recordingFolder, { concurrency })).toBe(35);
  },
);

test("getDirectorySize() returns 0 for a missing folder, for a file, and if the signal is already aborted", async () => {
  const { getDirectorySize, recordingFolder } = await createRecordingFolder();
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(await getDirectorySize(`${recordingFolder}/none`)).toBe(0);
  expect(await getDirectorySize(`${recordingFolder}/a`)).toBe(0);
  expect(await getDirectorySize(recordingFolder, { signal: AbortSignal.abort() })).toBe(0);
  expect(log).toHaveBeenCalledTimes(2);
  log.mockRestore();
});

test("getDirectorySize() returns the size measured so far when the signal is aborted", async () => {
  const { fileSystem, getDirectorySize, recordingFolder } = await createRecordingFolder();
  const abortController = new AbortController();
  fileSystem.stat = vi
    .fn()
    .mockResolvedValueOnce({ kind: "file", size: 10, modifiedAt: 0 })
    .mockImplementationOnce(() => {
      abortController.abort();
      return new Promise(() => {});
    });
  expect(
    await getDirectorySize(recordingFolder, { signal: abortController.signal, concurrency: 1 }),
  ).toBe(10);
});
