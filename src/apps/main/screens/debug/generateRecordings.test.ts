import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { expect, it } from "vitest";
import { TestPhone } from "../../../../../phone/testing/TestPhone";

it("keeps creating copies of the latest recording until the user cancels", async () => {
  const phone = new TestPhone();
  const app = await phone.loadInApp("main", async () => ({
    ...(await import("./generateRecordings")),
    ...(await import("../../../../foundation/storage/sharedStorageService")),
    ...(await import("../../../../services/history/voiceHistoryService")),
  }));
  await app.sharedStorageService.setItem("userInfo", { auth: { user_id: "u1" } as never });
  for (const [text, created_at] of [
    ["Old.", 1],
    ["New.", 3],
    ["Middle.", 2],
  ] as const) {
    const audio_local_path = join(phone.folder, "documents/audio", text, "record_audio.ogg");
    mkdirSync(dirname(audio_local_path), { recursive: true });
    writeFileSync(audio_local_path, text);
    const row = { status: "transcript", user_id: "u1", refined_text: text } as const;
    await app.voiceHistoryService.addHistory({ ...row, created_at, audio_local_path });
  }
  const newestRecording = await app.findNewestRecording(1);
  if (!newestRecording) throw new Error("There is no recording.");
  const abortController = new AbortController();
  const reportedCounts: number[] = [];
  const result = await app.generateRecordings(
    newestRecording,
    abortController.signal,
    ({ copiedCount, totalCount }) => {
      reportedCounts.push(copiedCount, totalCount);
      if (copiedCount > 0) abortController.abort();
    },
  );
  expect(reportedCounts).toEqual([0, 10_000, 100, 10_000]);
  expect(result.copiedCount).toBe(100);
  const pagination = { page: 1, pageSize: 200 };
  const { data } = await app.voiceHistoryService.getPaginationHistories(pagination);
  expect(data.filter(({ refined_text }) => refined_text === "New.")).toHaveLength(101);
});
