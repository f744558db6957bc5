import { readdirSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { TestPhone } from "../../../../phone/testing/TestPhone";

const loadModules = async () => ({
  files: (await import("../../../foundation/native/FileSystemModule")).FileSystemModule,
  ...(await import("./audioCacheService")),
});

/**
 * Creates the recordings "1", "2" and "12" (oldest first). Each one has clips and a full recording,
 * both as Ogg and as WAV files.
 */
async function createRecordings() {
  const phone = new TestPhone();
  const { files, audioCacheService } = await phone.loadInApp("main", loadModules);
  const audioFolder = join(phone.folder, "documents/audio");
  for (const recordingName of ["1", "12", "2"]) {
    for (const clipsFolder of ["clips_ogg", "clips_wav"]) {
      await files.makeFolder(`${audioFolder}/${recordingName}/${clipsFolder}`);
      await files.write(`${audioFolder}/${recordingName}/${clipsFolder}/1`, "clip");
    }
    await files.write(`${audioFolder}/${recordingName}/record_audio.ogg`, "whole");
    await files.write(`${audioFolder}/${recordingName}/record_audio.wav`, "whole and large");
    utimesSync(`${audioFolder}/${recordingName}`, Number(recordingName), Number(recordingName));
  }
  const listRemaining = (folder = "") => {
    try {
      return readdirSync(join(audioFolder, folder)).sort();
    } catch {
      return null;
    }
  };
  return { files, audioCacheService, audioFolder, listRemaining };
}

it("getAudioDirPath() returns the recording's folder for any path in it, and '' for invalid paths", async () => {
  const { audioCacheService: service, audioFolder } = await createRecordings();
  const cases: [path: string | undefined, folder: string][] = [
    ["/elsewhere/audio/12/record_audio.ogg", `${audioFolder}/12`],
    ["file:///data/audio/12/clips_ogg/1", `${audioFolder}/12`],
    ["/data/audio/12", `${audioFolder}/12`],
    ["", ""],
    [undefined, ""],
    ["/data/audio/", ""],
    ["/data/audio//record_audio.ogg", ""],
    ["/data/audio/./record_audio.ogg", ""],
    ["/data/audio/../storage", ""],
    ["/data/video/12", ""],
    [audioFolder, ""],
  ];
  expect(cases.map(([path]) => service.getAudioDirPath(path))).toEqual(
    cases.map(([, folder]) => folder),
  );
});

it("clearAudioCache() deletes only the recording at the given path", async () => {
  const { audioCacheService, audioFolder, listRemaining } = await createRecordings();
  for (const path of ["", "/data/audio/", "/data/audio/..", audioFolder]) {
    await audioCacheService.clearAudioCache(path);
    await audioCacheService.clearAudioClipFiles(path);
  }
  expect(listRemaining("12")).toHaveLength(4);
  await audioCacheService.clearAudioCache("/old/home/audio/12/record_audio.ogg");
  expect(listRemaining()).toEqual(["1", "2"]);
});

it("clearAudioClipFiles() deletes a recording's clips but keeps the full recording", async () => {
  const { files, audioCacheService, audioFolder, listRemaining } = await createRecordings();
  expect(await audioCacheService.clearAudioClipFiles("")).toBe(false);
  await audioCacheService.clearAudioClipFiles(`${audioFolder}/1/clips_ogg`);
  expect(listRemaining("1")).toEqual(["record_audio.ogg"]);
  await files.remove(`${audioFolder}/2/record_audio.ogg`);
  await audioCacheService.clearAudioClipFiles(`${audioFolder}/2/clips_ogg`);
  expect(listRemaining("2")).toEqual(["record_audio.wav"]);
});
