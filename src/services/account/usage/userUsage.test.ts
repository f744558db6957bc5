import { expect, test } from "vitest";
import { openSignedInPhone } from "../../../../phone/testing/openSignedInPhone";

const PATH = "/user/usage_stats";
const NO_USAGE = { total_words: 0, total_audio_seconds: 0, avg_wpm: 0, mins_saved: 0 };

async function openApp() {
  const { phone, server } = await openSignedInPhone();
  const app = await phone.loadInApp("main", async () => ({
    ...(await import("./userUsageState")),
    ...(await import("./formatTimeForDynamicIsland")),
  }));
  const respondWith = (voice_transcription?: object, delay = 0) =>
    server.control.addRule({
      path: PATH,
      delay,
      status: 200,
      body: { status: "OK", data: { voice_transcription } },
    });
  return { ...app, server, respondWith };
}

test("keeps the stored usage statistics when the server's response contains none", async () => {
  const { userUsageActions, useUserUsageState, formatTimeForDynamicIsland, respondWith } =
    await openApp();
  expect(await userUsageActions.getUserUsage()).toEqual(NO_USAGE);
  expect(await formatTimeForDynamicIsland()).toBe("0m");

  for (const figures of [{ total_words: 900, mins_saved: 125 }, undefined]) {
    respondWith(figures);
    const expectedUsage = { ...NO_USAGE, total_words: 900, mins_saved: 125 };
    expect(await userUsageActions.refreshUserUsage()).toEqual(expectedUsage);
  }
  expect(useUserUsageState.getState().total_words).toBe(900);
  expect(await formatTimeForDynamicIsland()).toBe("2h 5m");
});

test("a late response to an earlier request doesn't overwrite newer usage statistics", async () => {
  const { userUsageActions, useUserUsageState, server, respondWith } = await openApp();
  respondWith({ total_words: 10 }, 200);
  const first = userUsageActions.refreshUserUsage();
  await expect.poll(() => server.control.peekRule(PATH)).toBeNull();
  respondWith({ total_words: 20 });
  await userUsageActions.refreshUserUsage();
  await first;
  expect(useUserUsageState.getState().total_words).toBe(20);
});
