import { readdirSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { expect, it } from "vitest";
import { TestPhone } from "../../../../phone/testing/phone";

const load = async () => ({
  files: (await import("../../../foundation/native/FileSystemModule")).FileSystemModule,
  ...(await import("./audioCacheService")),
});

/** Three recordings, "1" the oldest, each with whatever form a recorder may write. */
async function makeRecordings() {
  const phone = new TestPhone();
  const { files, audioCacheService } = await phone.run("main", load);
  const audio = join(phone.folder, "documents/audio");
  for (const name of ["1", "12", "2"]) {
    for (const clips of ["clips_ogg", "clips_wav"]) {
      await files.makeFolder(`${audio}/${name}/${clips}`);
      await files.write(`${audio}/${name}/${clips}/1`, "clip");
    }
    await files.write(`${audio}/${name}/record_audio.ogg`, "whole");
    await files.write(`${audio}/${name}/record_audio.wav`, "whole and large");
    utimesSync(`${audio}/${name}`, Number(name), Number(name));
  }
  const left = (folder = "") => {
    try {
      return readdirSync(join(audio, folder)).sort();
    } catch {
      return null;
    }
  };
  return { files, audioCacheService, audio, left };
}

it("finds the folder of a recording, and none where there is none", async () => {
  const { audioCacheService: service, audio } = await makeRecordings();
  const cases: [path: string | undefined, folder: string][] = [
    ["/elsewhere/audio/12/record_audio.ogg", `${audio}/12`],
    ["file:///data/audio/12/clips_ogg/1", `${audio}/12`],
    ["/data/audio/12", `${audio}/12`],
    ["", ""],
    [undefined, ""],
    ["/data/audio/", ""],
    ["/data/audio//record_audio.ogg", ""],
    ["/data/audio/./record_audio.ogg", ""],
    ["/data/audio/../storage", ""],
    ["/data/video/12", ""],
    [audio, ""],
  ];
  expect(cases.map(([path]) => service.getAudioDirPath(path))).toEqual(
    cases.map(([, folder]) => folder),
  );
});

it("deletes one recording, and nothing for a path without one", async () => {
  const { audioCacheService, audio, left } = await makeRecordings();
  for (const path of ["", "/data/audio/", "/data/audio/..", audio]) {
    await audioCacheService.clearAudioCache(path);
    await audioCacheService.clearAudioClipFiles(path);
  }
  expect(left("12")).toHaveLength(4);
  await audioCacheService.clearAudioCache("/old/home/audio/12/record_audio.ogg");
  expect(left()).toEqual(["1", "2"]);
});

it("keeps the whole recording when its clips go", async () => {
  const { files, audioCacheService, audio, left } = await makeRecordings();
  expect(await audioCacheService.clearAudioClipFiles("")).toBe(false);
  await audioCacheService.clearAudioClipFiles(`${audio}/1/clips_ogg`);
  expect(left("1")).toEqual(["record_audio.ogg"]);
  await files.remove(`${audio}/2/record_audio.ogg`);
  await audioCacheService.clearAudioClipFiles(`${audio}/2/clips_ogg`);
  expect(left("2")).toEqual(["record_audio.wav"]);
});
