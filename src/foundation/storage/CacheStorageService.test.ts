import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/TestPhone";

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-01-01T00:00:00Z") });
});
afterEach(() => {
  vi.useRealTimers();
});

const createCache = async (cacheTime: number | ((syncTime: string) => boolean) = 1000) => {
  const { CacheStorageService } = await new TestPhone().loadInApp(
    "main",
    () => import("./CacheStorageService"),
  );
  return new CacheStorageService<string[]>({ saveKey: "user-usage", cacheTime });
};

test("cached data expires after the configured cache time", async () => {
  const cache = await createCache();
  const emptyState = { data: null, syncTime: null, expired: true, firstCache: false };
  expect(await cache.get()).toEqual(emptyState);

  const syncedEntry = { data: ["a"], syncTime: "2026-01-01T00:00:00.000Z", source: "server" };
  expect(await cache.sync(["a"], { source: "server" })).toEqual({
    ...syncedEntry,
    expired: false,
    firstCache: true,
  });
  vi.setSystemTime(Date.now() + 999);
  expect(await cache.get()).toEqual({ ...syncedEntry, expired: false, firstCache: false });
  vi.setSystemTime(Date.now() + 1);
  expect(await cache.get()).toMatchObject({ expired: true });

  await cache.clear();
  expect(await cache.get()).toEqual(emptyState);
});

test("reset() marks cached data as expired without deleting it", async () => {
  const cache = await createCache((syncTime) => syncTime.startsWith("2026-01-01"));
  await cache.sync(["a"]);
  vi.setSystemTime(new Date("2026-01-02T00:00:00Z"));
  expect(await cache.set(["b"])).toMatchObject({ data: ["b"], expired: false });
  await cache.reset();
  expect(await cache.get()).toMatchObject({ data: ["b"], syncTime: null, expired: true });
});
