import { beforeEach, expect, it } from "vitest";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { beginDictation, type DictationEvent, dispatchDictation, useDictation } from "./dictation";

const { IDLE, STARTING, RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

beforeEach(() => useDictation.setState(useDictation.getInitialState(), true));

/** Starts a rewrite, applies these events to it and returns its audio ID. */
function dispatchEvents(...events: DictationEvent[]): string {
  const audioId = beginDictation(VoiceSessionModeEnum.COMMAND) ?? "";
  for (const event of events) expect(dispatchDictation(event, audioId), event).toBe(true);
  return audioId;
}

const getStatus = () => useDictation.getState().status;

it("refuses a new dictation while another one is recording or being processed", () => {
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
  [
    "a second stop of the recording",
    ["recordingStarted", "recordingStopped"],
    "recordingStopped",
    PROCESSING,
  ],
  [
    "audio levels after the stop",
    ["recordingStarted", "recordingStopped"],
    "recordingUpdated",
    PROCESSING,
  ],
  [
    "the start of the recorder after the dictation was discarded",
    ["discarded"],
    "recordingStarted",
    IDLE,
  ],
  [
    "the text after the user has cancelled",
    ["recordingStarted", "cancelled"],
    "textReceived",
    IDLE,
  ],
  ["a second text", ["recordingStarted", "textReceived"], "textReceived", SUCCESS],
  ["a failure after the text", ["recordingStarted", "textReceived"], "failed", SUCCESS],
  ["'textReceived' after a failure", ["recordingStarted", "failed"], "textReceived", ERROR],
  ["a server error before the recording has started", [], "failed", STARTING],
])("ignores an event that comes too late: %s", (_, events, lateEvent, expectedStatus) => {
  const audioId = dispatchEvents(...events);
  expect(dispatchDictation(lateEvent, audioId)).toBe(false);
  expect(getStatus()).toBe(expectedStatus);
});

it("ignores late events of the previous dictation while the next one is recording", () => {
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

it("keeps the ID, mode and field of a failed dictation, but not of a discarded one", () => {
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

it("displays the other app's dictation until this app starts its own", () => {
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
