import { beforeEach, expect, it } from "vitest";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { beginDictation, type DictationEvent, dispatchDictation, useDictation } from "./dictation";

const { IDLE, STARTING, RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

beforeEach(() => useDictation.setState(useDictation.getInitialState(), true));

/**
 * Starts a dictation in rewrite mode, dispatches these events and returns the dictation's audio ID.
 */
function dispatchEvents(...events: DictationEvent[]): string {
  const audioId = beginDictation(VoiceSessionModeEnum.COMMAND) ?? "";
  for (const event of events) expect(dispatchDictation(event, audioId), event).toBe(true);
  return audioId;
}

const getStatus = () => useDictation.getState().status;

it("doesn't start a new dictation while another one is being recorded or processed", () => {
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
    "the start of the recording after the dictation was discarded",
    ["discarded"],
    "recordingStarted",
    IDLE,
  ],
  [
    "the transcript after the user has cancelled",
    ["recordingStarted", "cancelled"],
    "textReceived",
    IDLE,
  ],
  ["a second transcript", ["recordingStarted", "textReceived"], "textReceived", SUCCESS],
  [
    "a failure after the transcript has arrived",
    ["recordingStarted", "textReceived"],
    "failed",
    SUCCESS,
  ],
  ["a transcript after a failure", ["recordingStarted", "failed"], "textReceived", ERROR],
  ["a server error before the recording has started", [], "failed", STARTING],
])(
  "ignores events that are invalid in the dictation's current state: %s",
  (_, events, lateEvent, expectedStatus) => {
    const audioId = dispatchEvents(...events);
    expect(dispatchDictation(lateEvent, audioId)).toBe(false);
    expect(getStatus()).toBe(expectedStatus);
  },
);

it("ignores late events from the previous dictation while the next one is being recorded", () => {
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

it("keeps the ID, mode and text field of a failed dictation for a retry", () => {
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

it("the main app shows the status of a dictation in the keyboard until a dictation starts in the main app", () => {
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
