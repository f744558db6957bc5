import { beforeEach, expect, it } from "vitest";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../foundation/native/stored/voiceEnums";
import { beginDictation, type DictationEvent, dispatchDictation, useDictation } from "./dictation";

const { IDLE, STARTING, RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

beforeEach(() => useDictation.setState(useDictation.getInitialState(), true));

/** Asks for a dictation, and lets all of this happen to it. */
function go(...steps: DictationEvent[]): string {
  const audioId = beginDictation(VoiceSessionModeEnum.COMMAND) ?? "";
  for (const step of steps) expect(dispatchDictation(step, audioId), step).toBe(true);
  return audioId;
}

const status = () => useDictation.getState().status;

it("knows one dictation at a time, and its name from the tap on", () => {
  const audioId = go("placed", "heard");
  expect(beginDictation()).toBe(null);
  expect(useDictation.getState()).toMatchObject({ audioId, status: RECORDING });
  dispatchDictation("stopped", audioId);
  expect(beginDictation()).toBe(null);
  dispatchDictation("written", audioId, { refinedText: "Hello." });
  expect(beginDictation()).not.toBe(null);
  expect(useDictation.getState().refinedText).toBe("");
});

it.each<[string, DictationEvent[], DictationEvent, VoiceRecorderStatusEnum]>([
  ["a second stop", ["heard", "stopped"], "stopped", PROCESSING],
  ["a level after the stop", ["heard", "stopped"], "listened", PROCESSING],
  ["the microphone after a cancel", ["dropped"], "heard", IDLE],
  ["the text after a cancel", ["heard", "cancelled"], "written", IDLE],
  ["a second text", ["heard", "written"], "written", SUCCESS],
  ["a failure after the text", ["heard", "written"], "failed", SUCCESS],
  ["a text after the failure", ["heard", "failed"], "written", ERROR],
  ["a timeout while it starts", [], "failed", STARTING],
])("%s comes too late", (_, steps, late, left) => {
  const audioId = go(...steps);
  expect(dispatchDictation(late, audioId)).toBe(false);
  expect(status()).toBe(left);
});

it("lets nothing that was meant for the last dictation happen to the next", () => {
  const last = go("heard", "cancelled");
  go("heard");
  for (const late of ["stopped", "written", "failed", "cancelled", "dropped"] as const) {
    expect(dispatchDictation(late, last), late).toBe(false);
  }
  expect(status()).toBe(RECORDING);
});

it("keeps a failed one's name, mode and field for another try, and nothing of one that was left", () => {
  const field = { hostAppBundleId: "com.example.notes" };
  const audioId = go("heard");
  dispatchDictation("listened", audioId, { field });
  dispatchDictation("failed", audioId);
  dispatchDictation("retried", audioId);
  const sessionMode = VoiceSessionModeEnum.COMMAND;
  expect(useDictation.getState()).toMatchObject({ audioId, sessionMode, field });
  dispatchDictation("dropped", audioId);
  expect(useDictation.getState()).toEqual({
    timestamp: expect.any(Number),
    status: IDLE,
    audioId: "",
    refinedText: "",
  });
});

it("shows the other app's until this one begins its own", () => {
  const tell = (status: VoiceRecorderStatusEnum) =>
    dispatchDictation("told", "a", { status, isRemote: true });
  for (const each of [RECORDING, PROCESSING, SUCCESS]) {
    expect(tell(each)).toBe(true);
    expect(status()).toBe(each);
  }
  const audioId = go("heard");
  expect(tell(IDLE)).toBe(false);
  expect(useDictation.getState()).toMatchObject({ audioId, status: RECORDING });
});
