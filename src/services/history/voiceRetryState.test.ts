// @vitest-environment jsdom
import { expect, it } from "vitest";
import { renderHook } from "../../../phone/testing/renderHook";
import { TestPhone } from "../../../phone/testing/TestPhone";

const loadModules = async () => ({
  ...(await import("./voiceHistoryService")),
  ...(await import("./voiceRetryState")),
});

it("marks a history row as uploading only while its recording is being uploaded", async () => {
  const { voiceHistoryService, useInitVoiceRetry, useVoiceRetryState, voiceRetryActions } =
    await new TestPhone().loadInApp("main", loadModules);
  const firstRow = await voiceHistoryService.addHistory({ audio_id: "a1" });
  const secondRow = await voiceHistoryService.addHistory({ audio_id: "a2" });
  const { unmount } = renderHook(useInitVoiceRetry);
  const markedIds: string[][] = [];
  useVoiceRetryState.subscribe((state) => markedIds.push(Object.keys(state)));

  await voiceRetryActions.startRetryByHistoryId(firstRow.id);
  expect(markedIds).toEqual([[firstRow.id], []]);

  const runningRetry = { timestamp: 1, audioId: "a1", status: "processing" } as never;
  useVoiceRetryState.setState({ [firstRow.id]: runningRetry });
  markedIds.length = 0;
  await voiceRetryActions.startRetryByHistoryId(firstRow.id);
  await voiceRetryActions.startRetryByHistoryId(secondRow.id);
  expect(markedIds).toEqual([[firstRow.id, secondRow.id], [firstRow.id]]);

  unmount();
  await voiceRetryActions.startRetryByHistoryId(secondRow.id);
  expect(markedIds).toHaveLength(2);
});
