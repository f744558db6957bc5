import { unzipSync } from "fflate";
import { expect, it } from "vitest";
import { findFilesContaining } from "../../../../../phone/testing/findFilesContaining";
import { openSignedInPhone } from "../../../../../phone/testing/openSignedInPhone";

const loadModules = async () => ({
  ...(await import("./shareAudioFile")),
  ...(await import("./shareDebugFile")),
  ...(await import("../../../../foundation/files/paths")),
  ...(await import("../../../../foundation/native/FileSystemModule")),
  ...(await import("../../../../services/debugLog/debugFileService")),
  ...(await import("../../../../services/history/voiceHistoryService")),
});

/** Adds a dictation from 17 December 2026, 09:30:05, with the given files in its folder. */
async function openPhoneWithRecording(...filenames: string[]) {
  const { phone, server } = await openSignedInPhone();
  const app = await phone.loadInApp("main", loadModules);
  const { FileSystemModule: fileSystem } = app;
  const folder = `${app.DEFAULT_AUDIO_CACHE_DIR}/r1`;
  if (filenames.length > 0) await fileSystem.makeFolder(folder);
  for (const filename of filenames) await fileSystem.write(`${folder}/${filename}`, filename);
  const row = await app.voiceHistoryService.addHistory({
    audio_id: "a1",
    status: "transcript",
    refined_text: "Hello.",
    created_at: new Date(2026, 11, 17, 9, 30, 5),
    audio_local_path: `${folder}/record_audio.wav`,
  });
  /** Waits until the system's share sheet opens, reads the shared file, and closes the sheet. */
  const readSharedFile = async (sharePromise: Promise<void>) => {
    await expect.poll(() => phone.shareSheet.file).not.toBeNull();
    const path = phone.shareSheet.file?.path ?? "";
    const content = await fileSystem.read(path);
    phone.goBack();
    await sharePromise;
    return { path, content };
  };
  return { ...app, server, fileSystem, row, readSharedFile, phone };
}

const decodeText = (content?: Uint8Array) => new TextDecoder().decode(content);

it.each([
  [["record_audio.wav", "record_audio.ogg"], "ogg"],
  [["record_audio.wav"], "wav"],
])(
  "given the recording files %j, shares a file with the date in its name and the extension .%s",
  async (filenames, kind) => {
    const { shareAudioFile, row, readSharedFile } = await openPhoneWithRecording(...filenames);
    for (const _ of ["once", "again"]) {
      const { path, content } = await readSharedFile(shareAudioFile(row));
      expect(path).toMatch(new RegExp(`/Talvoran-audio-2026-12-17-093005\\.${kind}$`));
      expect(decodeText(content)).toBe(`record_audio.${kind}`);
    }
  },
);

it("deleting a dictation also deletes the copy of its recording that was made for sharing", async () => {
  const { shareAudioFile, row, readSharedFile, phone, voiceHistoryService } =
    await openPhoneWithRecording("record_audio.ogg");
  await readSharedFile(shareAudioFile(row));
  await voiceHistoryService.deleteHistoryById(row.id);
  expect(findFilesContaining(phone.folder, "record_audio.ogg")).toEqual([]);
});

it("shares the recording, log and debug info as a single ZIP file, even after a double tap", async () => {
  const { shareDebugFile, row, readSharedFile, fileSystem, debugFileService } =
    await openPhoneWithRecording("record_audio.ogg");
  await fileSystem.write(debugFileService.getPath("recording_log.log"), "log");
  const firstSharePromise = shareDebugFile(row);
  await shareDebugFile(row);
  const { path, content } = await readSharedFile(firstSharePromise);
  expect(path).toMatch(/\/share_temp\.zip$/);
  const files = Object.entries(unzipSync(content)).filter(([name]) => !name.endsWith("/"));
  expect(Object.fromEntries(files.map(([name, content]) => [name, decodeText(content)]))).toEqual({
    "r1/record_audio.ogg": "record_audio.ogg",
    "recording_log.log": "log",
    "debug_info.json": "{}",
  });
});

it("doesn't open the share sheet if the recording no longer exists", async () => {
  const { shareAudioFile, shareDebugFile, row, phone } = await openPhoneWithRecording();
  await shareAudioFile(row);
  await shareDebugFile(row);
  expect(phone.shareSheet.file).toBeNull();
});
