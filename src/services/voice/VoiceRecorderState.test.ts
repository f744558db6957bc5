import { expect, it, vi } from "vitest";
import type { VoiceRecorderStateRecord } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import {
  VoiceRecorderErrorTypeEnum,
  VoiceRecorderStatusEnum,
} from "../../foundation/native/stored/voiceEnums";
import { VoiceRecorderState } from "./VoiceRecorderState";

const { IDLE, ERROR } = VoiceRecorderStatusEnum;
const failed = {
  status: ERROR,
  audioId: "a1",
  refinedText: "text",
  errorType: VoiceRecorderErrorTypeEnum.NETWORK_ERROR,
};

it.each<
  [string, "setState" | "resetState", Partial<VoiceRecorderStateRecord>, Record<string, unknown>]
>([
  ["keeps what it does not name", "setState", { status: IDLE }, { ...failed, status: IDLE }],
  [
    "clears what it names without a value",
    "setState",
    { errorType: undefined },
    { ...failed, errorType: undefined },
  ],
  [
    "a reset forgets the rest",
    "resetState",
    { userOverTime: 5 },
    { status: IDLE, audioId: "", refinedText: "", userOverTime: 5 },
  ],
])("%s", (_, operation, change, after) => {
  vi.useFakeTimers({ now: 1000 });
  const record = new VoiceRecorderState();
  record.setState(failed);
  const told: VoiceRecorderStateRecord[] = [];
  record.addListener("onStateChange", (state) => told.push(state));
  vi.setSystemTime(2000);
  record[operation]({ timestamp: 7, ...change });
  expect(told).toEqual([{ timestamp: 2000, ...after }]);
  vi.useRealTimers();
});
