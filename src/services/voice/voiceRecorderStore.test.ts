import { expect, it } from "vitest";
import { TestPhone } from "../../../phone/testing/phone";
import type { VoiceRecorderStateRecord } from "../../foundation/native/stored/VoiceRecorderStateRecord";
import { VoiceRecorderStatusEnum } from "../../foundation/native/stored/voiceEnums";
import { useVoiceRecorderState } from "./voiceRecorderStore";

const { IDLE, STARTING, RECORDING, PROCESSING } = VoiceRecorderStatusEnum;
type Shown = Pick<VoiceRecorderStateRecord, "status" | "audioId" | "userStartTime">;

it.each<[string, Shown, Shown, VoiceRecorderStatusEnum]>([
  ["a start", { status: PROCESSING, audioId: "a" }, { status: STARTING, audioId: "" }, RECORDING],
  [
    "late news of a recording that is over",
    { status: PROCESSING, audioId: "a" },
    { status: RECORDING, audioId: "a" },
    PROCESSING,
  ],
  [
    "another recording",
    { status: PROCESSING, audioId: "a" },
    { status: RECORDING, audioId: "b" },
    RECORDING,
  ],
  [
    "late news of a start that was stopped at once",
    { status: PROCESSING },
    { status: STARTING, audioId: "" },
    PROCESSING,
  ],
  [
    "late news of a recording that was given up",
    { status: IDLE },
    { status: RECORDING, audioId: "a", userStartTime: 0 },
    IDLE,
  ],
  [
    "a recording begun since",
    { status: IDLE },
    { status: RECORDING, audioId: "a", userStartTime: 2 },
    RECORDING,
  ],
])("%s", (_, before, next, shown) => {
  useVoiceRecorderState.setState({ timestamp: 1, ...before }, true);
  useVoiceRecorderState.setState({ timestamp: 2, ...next }, true);
  expect(useVoiceRecorderState.getState().status).toBe(shown);
});

it("shows the keyboard that the main app could not use the microphone", async () => {
  const app = await new TestPhone().run("main", async () => ({
    ...(await import("./updateKeyboardAppErrorState")),
    ...(await import("./voiceRecorderStore")),
  }));
  await app.voiceRecorderStateActions.replaceVoiceRecorderState({
    timestamp: 1,
    audioId: "one",
    status: RECORDING,
  });
  await app.updateKeyboardAppErrorState("Microphone in use");
  expect(await app.readVoiceRecorderState()).toMatchObject({
    audioId: "one",
    status: "error",
    errorType: "audio_failed",
    errorDetails: { code: -30002, message: "Microphone in use" },
  });
});
