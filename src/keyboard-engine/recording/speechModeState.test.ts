import { beforeEach, expect, it, vi } from "vitest";
import {
  InteractionModeEnum,
  speechModeActions,
  TranscriptionModeEnum,
  useSpeechModeState,
} from "./speechModeState";

const { IDLE, HANDS_FREE } = InteractionModeEnum;
const { startProgressAnimation, stopProgressAnimation, updateSpeechMode } = speechModeActions;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockImplementation(() => {});
  return () => vi.useRealTimers();
});

/** As drawn: the opacity of the controls and the progress. */
const drawn = () => {
  const { opacityAnim, progressAnim } = useSpeechModeState.getState();
  return [opacityAnim, progressAnim].map((value) => Number(JSON.stringify(value)));
};

it("runs ever slower while the text is awaited, and to its end when it is there", () => {
  const progress = (time: number) => {
    vi.advanceTimersByTime(time);
    return drawn()[1];
  };
  startProgressAnimation();
  expect(progress(1100)).toBeGreaterThanOrEqual(0.8);
  // A second start does not begin anew.
  startProgressAnimation();
  expect(progress(4100)).toBeGreaterThanOrEqual(0.98);
  expect(progress(20_000)).toBe(0.99);
  startProgressAnimation();
  expect(progress(0)).toBe(0.99);

  updateSpeechMode({ interactionMode: HANDS_FREE, completeProgress: true });
  expect(progress(300)).toBe(0.99);
  updateSpeechMode({ interactionMode: IDLE, completeProgress: true });
  expect(progress(300)).toBe(1);
  stopProgressAnimation();
  expect(progress(0)).toBe(0);
});

it("hides the controls while a person speaks", () => {
  updateSpeechMode({
    transcriptionMode: TranscriptionModeEnum.REWRITE,
    interactionMode: HANDS_FREE,
  });
  vi.advanceTimersByTime(300);
  expect(drawn()[0]).toBe(0);
  updateSpeechMode({ interactionMode: IDLE });
  expect(drawn()[0]).toBeLessThan(1);
  vi.advanceTimersByTime(300);
  expect(drawn()[0]).toBe(1);
  expect(useSpeechModeState.getState().transcriptionMode).toBe(TranscriptionModeEnum.REWRITE);
});
