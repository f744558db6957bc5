import { expect, test } from "vitest";
import { signedInPhone } from "../../../../phone/testing/signedInPhone";

const PATH = "/user/usage_stats";
const ZERO = { total_words: 0, total_audio_seconds: 0, avg_wpm: 0, mins_saved: 0 };

async function start() {
  const { phone, server } = await signedInPhone();
  const app = await phone.run("main", async () => ({
    ...(await import("./userUsageState")),
    ...(await import("./formatTimeForDynamicIsland")),
  }));
  const answer = (voice_transcription?: object, delay = 0) =>
    server.control.addRule({
      path: PATH,
      delay,
      status: 200,
      body: { status: "OK", data: { voice_transcription } },
    });
  return { ...app, server, answer };
}

test("the last figures stay when the server has none", async () => {
  const { userUsageActions, useUserUsageState, formatTimeForDynamicIsland, answer } = await start();
  expect(await userUsageActions.getUserUsage()).toEqual(ZERO);
  expect(await formatTimeForDynamicIsland()).toBe("0m");

  for (const figures of [{ total_words: 900, mins_saved: 125 }, undefined]) {
    answer(figures);
    const shown = { ...ZERO, total_words: 900, mins_saved: 125 };
    expect(await userUsageActions.refreshUserUsage()).toEqual(shown);
  }
  expect(useUserUsageState.getState().total_words).toBe(900);
  expect(await formatTimeForDynamicIsland()).toBe("2h 5m");
});

test("an overtaken answer does not bring older figures back", async () => {
  const { userUsageActions, useUserUsageState, server, answer } = await start();
  answer({ total_words: 10 }, 200);
  const first = userUsageActions.refreshUserUsage();
  await expect.poll(() => server.control.next(PATH)).toBeNull();
  answer({ total_words: 20 });
  await userUsageActions.refreshUserUsage();
  await first;
  expect(useUserUsageState.getState().total_words).toBe(20);
});
