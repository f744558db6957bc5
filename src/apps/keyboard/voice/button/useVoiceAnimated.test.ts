// @vitest-environment jsdom
import { Animated } from "react-native";
import { expect, it, vi } from "vitest";
import { renderHook } from "../../../../../phone/testing/renderHook";
import { VoiceRecorderStatusEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useDictation } from "../../../../services/voice/dictation";
import { useVoiceAnimated } from "./useVoiceAnimated";

const { RECORDING, PROCESSING, SUCCESS } = VoiceRecorderStatusEnum;

function renderButton(recorderStatus: VoiceRecorderStatusEnum) {
  const size = { width: 1, height: 1 };
  const options = {
    recorderStatus,
    progressAnim: new Animated.Value(0),
    idleSize: size,
    recordingSize: size,
    thinkingSize: size,
    searchingSize: size,
    calculateScaleAnimValue: (level: number) => 1 + level,
    calculateMaskScaleAnimValue: () => 1,
  };
  return { options, button: renderHook(() => useVoiceAnimated(options)) };
}

it("scales the voice button with the audio level once the button has reached its full size", async () => {
  const { button } = renderButton(RECORDING);
  await vi.waitFor(() => expect(button.current.isFullSize).toBe(true));
  let scale = 1;
  button.current.scaleAnim.addListener(({ value }) => {
    scale = value;
  });
  useDictation.setState({ isRemote: true, audioRipplesData: [0, 0, 0, 0.5, 0, 0, 0] });
  await vi.waitFor(() => expect(scale).toBe(1.5));
});

it.each([
  [
    "once the progress animation is complete, if the text arrives first",
    [SUCCESS, 0.5, 1],
    ["Thinking", "Thinking", null],
  ],
  [
    "once the text arrives, if the progress animation is complete first",
    [1, SUCCESS],
    ["Thinking", null],
  ],
])('hides the label "Thinking" %s', async (_, steps, expectedTexts) => {
  const { options, button } = renderButton(PROCESSING);
  for (const [index, step] of steps.entries()) {
    if (typeof step === "number") options.progressAnim.setValue(step);
    else options.recorderStatus = step;
    button.render();
    await vi.waitFor(() => expect(button.current.processText).toBe(expectedTexts[index]));
  }
});
