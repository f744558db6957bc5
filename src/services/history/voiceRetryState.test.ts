// @vitest-environment jsdom
import { expect, it } from "vitest";
import { TestPhone } from "../../../phone/testing/phone";
import { renderHook } from "../../../phone/testing/renderHook";

const load = async () => ({
  ...(await import("./voiceHistoryService")),
  ...(await import("./voiceRetryState")),
});

it("marks each row exactly while its recording is sent, and sends it once", async () => {
  const { voiceHistoryService, useInitVoiceRetry, useVoiceRetryState, voiceRetryActions } =
    await new TestPhone().run("main", load);
  const one = await voiceHistoryService.addHistory({ audio_id: "a1" });
  const other = await voiceHistoryService.addHistory({ audio_id: "a2" });
  const { unmount } = renderHook(useInitVoiceRetry);
  const marked: string[][] = [];
  useVoiceRetryState.subscribe((state) => marked.push(Object.keys(state)));

  await voiceRetryActions.startRetryByHistoryId(one.id);
  expect(marked).toEqual([[one.id], []]);

  const running = { timestamp: 1, audioId: "a1", status: "processing" } as never;
  useVoiceRetryState.setState({ [one.id]: running });
  marked.length = 0;
  await voiceRetryActions.startRetryByHistoryId(one.id);
  await voiceRetryActions.startRetryByHistoryId(other.id);
  expect(marked).toEqual([[one.id, other.id], [one.id]]);

  unmount();
  await voiceRetryActions.startRetryByHistoryId(other.id);
  expect(marked).toHaveLength(2);
});
