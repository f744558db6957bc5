import { beforeEach, expect, it } from "vitest";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { beginDictation, type DictationEvent, dispatchDictation, useDictation } from "./dictation";

const { IDLE, STARTING, RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

beforeEach(() => useDictation.setState(useDictation.getInitialState(), true));

/** Asks for a dictation, and lets all of this happen to it. */
function dispatchEvents(...events: DictationEvent[]): string {
  const audioId = beginDictation(VoiceSessionModeEnum.COMMAND) ?? "";
  for (const event of events) expect(dispatchDictation(event, audioId), event).toBe(true);
  return audioId;
}

const getStatus = () => useDictation.getState().status;

it("knows one dictation at a time, and its name from the tap on", () => {
  const audioId = dispatchEvents("fieldIdentified", "recordingStarted");
  expect(beginDictation()).toBe(null);
  expect(useDictation.getState()).toMatchObject({ audioId, status: RECORDING });
  dispatchDictation("recordingStopped", audioId);
  expect(beginDictation()).toBe(null);
  dispatchDictation("textReceived", audioId, { refinedText: "Hello." });
  expect(beginDictation()).not.toBe(null);
  expect(useDictation.getState().refinedText).toBe("");
});

it.each<[string, DictationEvent[], DictationEvent, VoiceRecorderStatusEnum]>([
  ["a second stop", ["recordingStarted", "recordingStopped"], "recordingStopped", PROCESSING],
  [
    "a level after the stop",
    ["recordingStarted", "recordingStopped"],
    "recordingUpdated",
    PROCESSING,
  ],
  ["the microphone after a cancel", ["discarded"], "recordingStarted", IDLE],
  ["the text after a cancel", ["recordingStarted", "cancelled"], "textReceived", IDLE],
  ["a second text", ["recordingStarted", "textReceived"], "textReceived", SUCCESS],
  ["a failure after the text", ["recordingStarted", "textReceived"], "failed", SUCCESS],
  ["a text after the failure", ["recordingStarted", "failed"], "textReceived", ERROR],
  ["a timeout while it starts", [], "failed", STARTING],
])("%s comes too late", (_, events, lateEvent, expectedStatus) => {
  const audioId = dispatchEvents(...events);
  expect(dispatchDictation(lateEvent, audioId)).toBe(false);
  expect(getStatus()).toBe(expectedStatus);
});

it("lets nothing that was meant for the last dictation happen to the next", () => {
  const lastAudioId = dispatchEvents("recordingStarted", "cancelled");
  dispatchEvents("recordingStarted");
  for (const lateEvent of [
    "recordingStopped",
    "textReceived",
    "failed",
    "cancelled",
    "discarded",
  ] as const) {
    expect(dispatchDictation(lateEvent, lastAudioId), lateEvent).toBe(false);
  }
  expect(getStatus()).toBe(RECORDING);
});

it("keeps a failed one's name, mode and field for another try, and nothing of one that was left", () => {
  const field = { hostAppBundleId: "com.example.notes" };
  const audioId = dispatchEvents("recordingStarted");
  dispatchDictation("recordingUpdated", audioId, { field });
  dispatchDictation("failed", audioId);
  dispatchDictation("retried", audioId);
  const sessionMode = VoiceSessionModeEnum.COMMAND;
  expect(useDictation.getState()).toMatchObject({ audioId, sessionMode, field });
  dispatchDictation("discarded", audioId);
  expect(useDictation.getState()).toEqual({
    timestamp: expect.any(Number),
    status: IDLE,
    audioId: "",
    refinedText: "",
  });
});

it("shows the other app's until this one begins its own", () => {
  const receiveRemoteStatus = (status: VoiceRecorderStatusEnum) =>
    dispatchDictation("remoteStateReceived", "a", { status, isRemote: true });
  for (const status of [RECORDING, PROCESSING, SUCCESS]) {
    expect(receiveRemoteStatus(status)).toBe(true);
    expect(getStatus()).toBe(status);
  }
  const audioId = dispatchEvents("recordingStarted");
  expect(receiveRemoteStatus(IDLE)).toBe(false);
  expect(useDictation.getState()).toMatchObject({ audioId, status: RECORDING });
});
