import { unzipSync } from "fflate";
import { expect, it } from "vitest";
import { filesWith } from "../../../../../phone/testing/filesWith";
import { signedInPhone } from "../../../../../phone/testing/signedInPhone";

const load = async () => ({
  ...(await import("./shareAudioFile")),
  ...(await import("./shareDebugFile")),
  ...(await import("../../../../foundation/files/paths")),
  ...(await import("../../../../foundation/native/FileSystemModule")),
  ...(await import("../../../../services/debugLog/debugFileService")),
  ...(await import("../../../../services/history/voiceHistoryService")),
});

/** A dictation of 17 December 2026, 09:30:05, whose folder holds these files. */
async function start(...files: string[]) {
  const { phone, server } = await signedInPhone();
  const app = await phone.run("main", load);
  const { FileSystemModule: disk } = app;
  const folder = `${app.DEFAULT_AUDIO_CACHE_DIR}/r1`;
  if (files.length > 0) await disk.makeFolder(folder);
  for (const file of files) await disk.write(`${folder}/${file}`, file);
  const row = await app.voiceHistoryService.addHistory({
    audio_id: "a1",
    status: "transcript",
    refined_text: "Hello.",
    created_at: new Date(2026, 11, 17, 9, 30, 5),
    audio_local_path: `${folder}/record_audio.wav`,
  });
  /** What the system's sheet offers once `share` has brought it up; then it is closed. */
  const shared = async (share: Promise<void>) => {
    await expect.poll(() => phone.shareSheet.file).not.toBeNull();
    const path = phone.shareSheet.file?.path ?? "";
    const content = await disk.read(path);
    phone.back();
    await share;
    return { path, content };
  };
  return { ...app, server, disk, row, shared, phone };
}

const textOf = (content?: Uint8Array) => new TextDecoder().decode(content);

it.each([
  [["record_audio.wav", "record_audio.ogg"], "ogg"],
  [["record_audio.wav"], "wav"],
])("hands %j on under its date as .%s", async (files, kind) => {
  const { shareAudioFile, row, shared } = await start(...files);
  for (const _ of ["once", "again"]) {
    const { path, content } = await shared(shareAudioFile(row));
    expect(path).toMatch(new RegExp(`/Talvoran-audio-2026-12-17-093005\\.${kind}$`));
    expect(textOf(content)).toBe(`record_audio.${kind}`);
  }
});

it("keeps no copy of a dictation that is deleted", async () => {
  const { shareAudioFile, row, shared, phone, voiceHistoryService } =
    await start("record_audio.ogg");
  await shared(shareAudioFile(row));
  await voiceHistoryService.deleteHistoryById(row.id);
  expect(filesWith(phone.folder, "record_audio.ogg")).toEqual([]);
});

it("packs a recording with its log for the staff, one at a time", async () => {
  const { shareDebugFile, row, shared, disk, debugFileService } = await start("record_audio.ogg");
  await disk.write(debugFileService.getPath("recording_log.log"), "log");
  const sharing = shareDebugFile(row);
  await shareDebugFile(row);
  const { path, content } = await shared(sharing);
  expect(path).toMatch(/\/share_temp\.zip$/);
  const files = Object.entries(unzipSync(content)).filter(([name]) => !name.endsWith("/"));
  expect(Object.fromEntries(files.map(([name, content]) => [name, textOf(content)]))).toEqual({
    "r1/record_audio.ogg": "record_audio.ogg",
    "recording_log.log": "log",
    "debug_info.json": "{}",
  });
});

it("shares nothing where no recording is left", async () => {
  const { shareAudioFile, shareDebugFile, row, phone } = await start();
  await shareAudioFile(row);
  await shareDebugFile(row);
  expect(phone.shareSheet.file).toBeNull();
});
