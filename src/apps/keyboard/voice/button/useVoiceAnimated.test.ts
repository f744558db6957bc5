// @vitest-environment jsdom
import { Animated } from "react-native";
import { expect, it, vi } from "vitest";
import { mountHook } from "../../../../../phone/testing/mountHook";
import { VoiceRecorderStatusEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useVoiceAnimated } from "./useVoiceAnimated";

const { PROCESSING, SUCCESS } = VoiceRecorderStatusEnum;

it.each([
  ["only when the wait is seen to end", [SUCCESS, 0.5, 1], ["Thinking", "Thinking", null]],
  ["at once when a long text took longer than that", [1, SUCCESS], ["Thinking", null]],
])("says no more that it thinks %s", async (_, steps, texts) => {
  // Without a phone nothing native moves the views.
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const size = { width: 1, height: 1 };
  const progressAnim = new Animated.Value(0);
  const options = {
    recorderStatus: PROCESSING,
    progressAnim,
    idleSize: size,
    recordingSize: size,
    thinkingSize: size,
    searchingSize: size,
    calculateScaleAnimValue: () => 1,
    calculateMaskScaleAnimValue: () => 1,
  };
  const button = mountHook(() => useVoiceAnimated(options));
  for (const [index, step] of steps.entries()) {
    if (typeof step === "number") progressAnim.setValue(step);
    else options.recorderStatus = step;
    button.render();
    await vi.waitFor(() => expect(button.current.processText).toBe(texts[index]));
  }
});
