import { expect, it } from "vitest";
import type { AppName } from "../../../../phone/contract";
import { TestPhone } from "../../../../phone/testing/TestPhone";
import type { VoiceHistoryValues } from "../VoiceHistoryModel";
import { skip, sortBy, take, where } from "./query";

async function openRepository(phone = new TestPhone(), app: AppName = "main") {
  return phone.loadInApp(app, async () => {
    const { BaseRepository } = await import("./BaseRepository");
    const { VoiceHistoryModel } = await import("../VoiceHistoryModel");
    const { database } = await import("../database");
    return { VoiceHistoryModel, repository: new BaseRepository(database, VoiceHistoryModel) };
  });
}

const values: VoiceHistoryValues = {
  created_at: 1_754_700_000_000,
  status: null,
  mode_meta: { selected_text: 'it\'s "new"' },
  mic_device_info: "DEFAULT_MICROPHONE_NAME",
  hasRevertedAI: false,
  duration: 2.5,
};

it("a database row has the same values before and after it is saved", async () => {
  const { repository, VoiceHistoryModel } = await openRepository();
  const unknownValues = { id: "mine", nonsense: 1 };
  const created = await repository.create({ ...values, ...unknownValues });
  const stored = await repository.getById(created.id);
  const detached = new VoiceHistoryModel({ ...VoiceHistoryModel.toRaw(values), id: "mine" });
  expect(created.id).not.toBe("mine");
  for (const row of [created, stored, detached]) {
    expect(row).toMatchObject({ ...values, created_at: new Date(1_754_700_000_000), title: null });
  }
});

it("returns the raw text if a column contains invalid JSON", async () => {
  const { VoiceHistoryModel } = await openRepository();
  expect(new VoiceHistoryModel({ id: "a", debug_info: '{"half' }).debug_info).toBe('{"half');
});

it("getByQuery() applies the conditions, order, limit and offset", async () => {
  const { repository } = await openRepository();
  const statuses = ["error", null, "transcript", "error", "dismissed"] as const;
  for (const [index, status] of statuses.entries()) {
    await repository.create({ created_at: index, status, audio_id: `${index}` });
  }
  const findAudioIds = async (query: Parameters<typeof repository.getByQuery>[0]) =>
    (await repository.getByQuery([...query, sortBy("created_at", "ASC")])).map((row) =>
      Number(row.audio_id),
    );
  expect(await findAudioIds([where("status", "=", null)])).toEqual([1]);
  expect(await findAudioIds([where("status", "!=", null), skip(1)])).toEqual([2, 3, 4]);
  expect(await findAudioIds([where("status", "!=", "error")])).toEqual([1, 2, 4]);
  expect(await findAudioIds([where("created_at", ">", 1), where("created_at", "<=", 3)])).toEqual([
    2, 3,
  ]);
  expect(await findAudioIds([where("status", "=", "error"), take(1), skip(1)])).toEqual([3]);
});

it.each([
  [{ page: 3, pageSize: 20 }, 1, 3, 41],
  [{ page: 4, pageSize: 20 }, 0, 3, 41],
  [{ page: 1, pageSize: 1, sortKey: "created_at", sortOrder: "desc" } as const, 1, 41, 41],
])(
  "getPagination(%j) returns the requested page and the total counts",
  async (options, length, totalPage, totalCount) => {
    const { repository } = await openRepository();
    await Promise.all(
      Array.from({ length: 41 }, (_, index) => repository.create({ created_at: index })),
    );
    const { data, ...counts } = await repository.getPagination(options);
    expect(data).toHaveLength(length);
    expect(counts).toEqual({
      page: options.page,
      pageSize: options.pageSize,
      totalPage,
      totalCount,
    });
    if ("sortKey" in options) expect(data[0]?.created_at).toEqual(new Date(40));
  },
);

it("rejects an unknown sort column to prevent SQL injection", async () => {
  const { repository } = await openRepository();
  await repository.create(values);
  const sortKey = "id; DELETE FROM VoiceHistoryTable" as "id";
  await expect(
    repository.getPagination({ page: 1, pageSize: 1, sortKey, sortOrder: "asc" }),
  ).rejects.toThrow("no column");
  expect(await repository.getAll()).toHaveLength(1);
});

it("concurrent updates of the same row don't overwrite each other", async () => {
  const { repository } = await openRepository();
  const { id } = await repository.create(values);
  const rows = await Promise.all([
    repository.updateById(id, { status: "transcript", refined_text: "Hello." }),
    repository.updateById(id, { debug_info: { action: "dictated" } }),
  ]);
  expect(rows.at(-1)).toMatchObject({
    status: "transcript",
    refined_text: "Hello.",
    debug_info: { action: "dictated" },
  });
});

it("the main app can read and delete rows created by the keyboard", async () => {
  const phone = new TestPhone();
  const { repository: main } = await openRepository(phone);
  const { repository: keyboard } = await openRepository(phone, "keyboard");
  const { id } = await keyboard.create({ ...values, audio_local_path: "/audio/a/record.ogg" });
  expect(await main.getById(id)).toMatchObject({ duration: 2.5 });
  const deletedRow = await main.deleteById(id);
  expect(deletedRow?.audio_local_path).toBe("/audio/a/record.ogg");
  expect(await keyboard.getById(id)).toBeNull();
  expect(await keyboard.updateById(id, { duration: 3 })).toBeNull();
  expect(await keyboard.deleteById(id)).toBeNull();
  expect(await keyboard.deleteAll()).toBe(true);
});
