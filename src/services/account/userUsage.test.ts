import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { TestPhone } from "../../../phone/testing/phone";

/** The replies that are still owed, in the order of the requests. */
let waiting: ((voice_transcription?: object) => void)[];
const server = createServer((request, response) => {
  expect(`${request.method} ${request.url}`).toBe("POST /user/usage_stats");
  waiting.push((voice_transcription) => reply(response, { voice_transcription }));
});

function reply(response: ServerResponse, data: object) {
  response.setHeader("Content-Type", "application/json");
  response.end(JSON.stringify({ status: "OK", data }));
}

beforeEach(async () => {
  waiting = [];
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
});
afterEach(() => new Promise((resolve) => server.close(resolve)));

async function start() {
  const app = await new TestPhone().run("main", async () => ({
    ...(await import("./userUsageState")),
    ...(await import("./formatTimeForDynamicIsland")),
    shared: (await import("../../foundation/storage/sharedStorageService")).sharedStorageService,
  }));
  const { port } = server.address() as AddressInfo;
  await app.shared.set({
    TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: `http://127.0.0.1:${port}`,
    userInfo: { auth: { user_id: "u1", refresh_token: "token" } },
  });
  return app;
}
const ZERO = { total_words: 0, total_audio_seconds: 0, avg_wpm: 0, mins_saved: 0 };

test("the last figures stay when the server has none", async () => {
  const { userUsageActions, useUserUsageState, formatTimeForDynamicIsland } = await start();
  expect(await userUsageActions.getUserUsage()).toEqual(ZERO);
  expect(await formatTimeForDynamicIsland()).toBe("0m");

  for (const answer of [{ total_words: 900, mins_saved: 125 }, undefined]) {
    const refreshed = userUsageActions.refreshUserUsage();
    await vi.waitFor(() => expect(waiting).toHaveLength(1));
    waiting.pop()?.(answer);
    expect(await refreshed).toEqual({ ...ZERO, total_words: 900, mins_saved: 125 });
  }
  expect(useUserUsageState.getState().total_words).toBe(900);
  expect(await formatTimeForDynamicIsland()).toBe("2h 5m");
});

test("an overtaken answer does not bring older figures back", async () => {
  const { userUsageActions, useUserUsageState } = await start();
  const first = userUsageActions.refreshUserUsage();
  await vi.waitFor(() => expect(waiting).toHaveLength(1));
  const second = userUsageActions.refreshUserUsage();
  await vi.waitFor(() => expect(waiting).toHaveLength(2));
  waiting[1]?.({ total_words: 20 });
  await second;
  waiting[0]?.({ total_words: 10 });
  await first;
  expect(useUserUsageState.getState().total_words).toBe(20);
});
