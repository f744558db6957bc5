import {
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import { Animated } from "react-native";
import type { VoiceRecorderStateRecord } from "../../../../foundation/native/stored/VoiceRecorderStateRecord";
import {
  VoiceProcessModeEnum,
  VoiceRecorderStatusEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";
import { getMotionDuration, isMotionReduced } from "../../../../ui/motion";
import { type KeyboardColors, useKeyboardColors } from "../../keyboardColors";

const { IDLE, STARTING, RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

export interface Size {
  width: number;
  height: number;
}

export interface VoiceButtonSizes {
  idleSize: Size;
  recordingSize: Size;
  thinkingSize: Size;
  searchingSize: Size;
}

interface Options extends VoiceButtonSizes {
  recorderStatus: VoiceRecorderStatusEnum;
  processMode?: VoiceProcessModeEnum;
  /**
   * Progress from 0 to 1 while the user waits for the transcript. It reaches 1 shortly after the
   * transcript has arrived.
   */
  progressAnim: Animated.Value;
  calculateScaleAnimValue(level: number): number;
  calculateMaskScaleAnimValue(level: number): number;
}

const RESIZE_DURATION_MS = 200;
const COLOR_FADE_DURATION_MS = 300;
/** Index of the audio level that scales the button: the middle one of seven. */
const MIDDLE_LEVEL_INDEX = 3;

/**
 * Animates the size, scale and colour of the voice button when the state of the dictation changes.
 */
export function useVoiceAnimated(options: Options) {
  const { recorderStatus, processMode, progressAnim } = options;
  const latestOptions = useLatestRef(options);
  const [animatedValues] = useState(() => {
    const { width, height } = getButtonSize(options);
    return {
      widthAnim: new Animated.Value(width),
      heightAnim: new Animated.Value(height),
      scaleAnim: new Animated.Value(1),
      maskScaleAnim: new Animated.Value(1),
    };
  });
  const [isProcessing, setProcessing] = useState(recorderStatus === PROCESSING);
  const [isFullSize, setFullSize] = useState(false);
  const isProgressComplete = useIsProgressComplete(progressAnim);
  const isWaitOver = recorderStatus === SUCCESS && isProgressComplete;

  useEffect(() => {
    const { widthAnim, heightAnim, scaleAnim, maskScaleAnim } = animatedValues;
    const resizeTo = ({ width, height }: Size, onEnd?: () => void) =>
      Animated.parallel([
        createTimingAnimation(widthAnim, width, RESIZE_DURATION_MS),
        createTimingAnimation(heightAnim, height, RESIZE_DURATION_MS),
        createTimingAnimation(scaleAnim, 1, RESIZE_DURATION_MS, true),
      ]).start(({ finished }) => finished && onEnd?.());
    const returnToIdle = () => {
      setProcessing(false);
      maskScaleAnim.setValue(1);
      resizeTo(latestOptions.current.idleSize);
    };

    switch (recorderStatus) {
      case IDLE:
      case STARTING:
      case ERROR:
        returnToIdle();
        return;
      case RECORDING:
        setProcessing(false);
        resizeTo(latestOptions.current.recordingSize, () => setFullSize(true));
        return () => setFullSize(false);
      case PROCESSING:
        setProcessing(true);
        resizeTo(getButtonSize({ ...latestOptions.current, recorderStatus, processMode }));
        return;
      case SUCCESS:
        // Shrink the button only after the progress band has filled up.
        if (isWaitOver) returnToIdle();
        return;
    }
  }, [recorderStatus, processMode, isWaitOver, animatedValues, latestOptions]);

  // Use animated values, because audio levels arrive ten times per second and must not re-render
  // the button.
  useEffect(() => {
    if (!isFullSize) return;
    const animateToLevel = (level: number | undefined) => {
      if (level === undefined || !Number.isFinite(level) || isMotionReduced()) return;
      const { calculateScaleAnimValue, calculateMaskScaleAnimValue } = latestOptions.current;
      createTimingAnimation(
        animatedValues.scaleAnim,
        calculateScaleAnimValue(level),
        150,
        true,
      ).start();
      createTimingAnimation(
        animatedValues.maskScaleAnim,
        calculateMaskScaleAnimValue(level),
        200,
        true,
      ).start();
    };
    const getMiddleLevel = (state: VoiceRecorderStateRecord) =>
      state.audioRipplesData?.[MIDDLE_LEVEL_INDEX];
    animateToLevel(getMiddleLevel(useVoiceRecorderState.getState()));
    return useVoiceRecorderState.subscribe((current, previous) => {
      if (getMiddleLevel(current) !== getMiddleLevel(previous))
        animateToLevel(getMiddleLevel(current));
    });
  }, [isFullSize, animatedValues, latestOptions]);

  const isLabelVisible =
    recorderStatus === PROCESSING || (recorderStatus === SUCCESS && isProcessing && !isWaitOver);
  return {
    ...animatedValues,
    bgColorAnim: useStatusColor(recorderStatus),
    /** Label that says what the server is doing. Null if the button displays no progress. */
    processText: isLabelVisible ? getProcessLabel(processMode) : null,
    /**
     * Whether the button has reached its full size for a recording, and now scales with the audio
     * level.
     */
    isFullSize: isFullSize && recorderStatus === RECORDING,
  };
}

/**
 * Whether the progress has reached 1. Uses a listener, because the value of an `Animated.Value`
 * can't be read directly.
 */
function useIsProgressComplete(progressAnim: Animated.Value): boolean {
  const isComplete = useRef(false);
  const subscribe = useCallback(
    (onChange: () => void) => {
      const listener = progressAnim.addListener(({ value }) => {
        isComplete.current = value === 1;
        onChange();
      });
      return () => progressAnim.removeListener(listener);
    },
    [progressAnim],
  );
  // Don't use `useState`, because the button would re-render slightly later than the controls
  // around it.
  return useSyncExternalStore(subscribe, () => isComplete.current);
}

function createTimingAnimation(
  value: Animated.Value,
  toValue: number,
  duration: number,
  useNativeDriver = false,
) {
  return Animated.timing(value, {
    toValue,
    duration: getMotionDuration(duration),
    useNativeDriver,
  });
}

type ButtonState = VoiceButtonSizes & Pick<Options, "recorderStatus" | "processMode">;

function getButtonSize({ recorderStatus, processMode, ...sizes }: ButtonState): Size {
  const { size } = STATUS_APPEARANCES[recorderStatus];
  const isSearching = processMode === VoiceProcessModeEnum.SEARCHING;
  return sizes[size === "thinkingSize" && isSearching ? "searchingSize" : size];
}

/** Returns the voice button's label while the server is working. The label is always in English. */
export const getProcessLabel = (mode?: VoiceProcessModeEnum) =>
  mode === VoiceProcessModeEnum.SEARCHING ? "Searching the web" : "Thinking";

interface StatusAppearance {
  size: keyof VoiceButtonSizes;
  color: keyof KeyboardColors;
}

const STATUS_APPEARANCES: Record<VoiceRecorderStatusEnum, StatusAppearance> = {
  [IDLE]: { size: "idleSize", color: "text" },
  [STARTING]: { size: "idleSize", color: "disabledText" },
  [RECORDING]: { size: "recordingSize", color: "text" },
  [PROCESSING]: { size: "thinkingSize", color: "primary" },
  [SUCCESS]: { size: "idleSize", color: "text" },
  [ERROR]: { size: "idleSize", color: "text" },
};

/**
 * Returns an animated colour. When the status changes, it fades from the previous status's colour
 * to the new one.
 */
function useStatusColor(status: VoiceRecorderStatusEnum) {
  const color = useKeyboardColors()[STATUS_APPEARANCES[status].color];
  const [fadeProgress] = useState(() => new Animated.Value(1));
  const [colorPair, setColorPair] = useState([color, color]);
  if (colorPair[1] !== color) setColorPair([colorPair[1] as string, color]);
  // Reset `fadeProgress` in a layout effect, before the first frame. It is still 1 from the
  // previous fade, so the frame would otherwise show the final colour.
  useLayoutEffect(() => {
    if (colorPair[0] === colorPair[1]) return;
    fadeProgress.setValue(0);
    createTimingAnimation(fadeProgress, 1, COLOR_FADE_DURATION_MS).start();
  }, [fadeProgress, colorPair]);
  return useMemo(
    () => fadeProgress.interpolate({ inputRange: [0, 1], outputRange: colorPair }),
    [fadeProgress, colorPair],
  );
}
