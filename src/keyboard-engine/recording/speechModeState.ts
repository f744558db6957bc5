import { Animated } from "react-native";
import { create } from "zustand";

export enum TranscriptionModeEnum {
  DICTATION = "dictation",
  TRANSLATION = "translation",
  REWRITE = "rewrite",
}

export enum InteractionModeEnum {
  IDLE = "idle",
  HANDS_FREE = "hands-free",
}

/** What the next or the running recording is for, as the keyboard's voice controls show it. */
export interface SpeechModeState {
  transcriptionMode: TranscriptionModeEnum;
  interactionMode: InteractionModeEnum;
  /** Of the controls that give way while the person speaks. */
  opacityAnim: Animated.Value;
  /** Of the wait for the text, from 0 to 1. */
  progressAnim: Animated.Value;
}

export const useSpeechModeState = create<SpeechModeState>()(() => ({
  transcriptionMode: TranscriptionModeEnum.DICTATION,
  interactionMode: InteractionModeEnum.IDLE,
  opacityAnim: new Animated.Value(1),
  progressAnim: new Animated.Value(0),
}));

/** Quick at first, then ever slower: nobody knows how long the server takes. */
const PROGRESS_STEPS = [
  { toValue: 0.8, duration: 1000 },
  { toValue: 0.9, duration: 1000 },
  { toValue: 0.95, duration: 1000 },
  { toValue: 0.97, duration: 1000 },
  { toValue: 0.98, duration: 1000 },
  { toValue: 0.99, duration: 5000 },
];

/** Kept until it is completed or stopped, also after it has come to rest. */
let progress: Animated.CompositeAnimation | null = null;

const timing = (value: Animated.Value, toValue: number, duration = 200) =>
  Animated.timing(value, { toValue, duration, useNativeDriver: true });

function setOpacity(opacity: 0 | 1, animate: boolean): void {
  const { opacityAnim } = useSpeechModeState.getState();
  if (animate) timing(opacityAnim, opacity).start();
  else opacityAnim.setValue(opacity);
}

function endProgress(): void {
  progress?.stop();
  progress = null;
}

interface SpeechModeChange {
  transcriptionMode?: TranscriptionModeEnum;
  interactionMode: InteractionModeEnum;
  completeProgress?: boolean;
}

export const speechModeActions = {
  setOpacityVisible: (animate = true) => setOpacity(1, animate),
  setOpacityInvisible: (animate = true) => setOpacity(0, animate),

  updateSpeechMode({ transcriptionMode, interactionMode, completeProgress }: SpeechModeChange) {
    useSpeechModeState.setState(
      transcriptionMode ? { transcriptionMode, interactionMode } : { interactionMode },
    );
    if (interactionMode !== InteractionModeEnum.IDLE) {
      speechModeActions.setOpacityInvisible();
      return;
    }
    if (completeProgress) speechModeActions.completeProgressAnimation();
    speechModeActions.setOpacityVisible();
  },

  getSpeechModeState: () => useSpeechModeState.getState(),

  startProgressAnimation(onEnd?: Animated.EndCallback) {
    if (progress) return;
    const { progressAnim } = useSpeechModeState.getState();
    progressAnim.setValue(0);
    progress = Animated.sequence(
      PROGRESS_STEPS.map(({ toValue, duration }) => timing(progressAnim, toValue, duration)),
    );
    progress.start(onEnd);
  },

  completeProgressAnimation(onEnd?: Animated.EndCallback) {
    endProgress();
    timing(useSpeechModeState.getState().progressAnim, 1).start(onEnd);
  },

  stopProgressAnimation() {
    endProgress();
    useSpeechModeState.getState().progressAnim.setValue(0);
  },
};
