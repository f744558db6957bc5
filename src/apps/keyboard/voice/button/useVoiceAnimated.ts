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
  /** Of the wait for the text: at 1 the text is there. */
  progressAnim: Animated.Value;
  calculateScaleAnimValue(level: number): number;
  calculateMaskScaleAnimValue(level: number): number;
}

const MOVE = 200;
const FADE = 300;
/** The one of the seven levels that stands for all. */
const MIDDLE_LEVEL = 3;

/** Moves the voice button from one state of a dictation to the next. */
export function useVoiceAnimated(options: Options) {
  const { recorderStatus, processMode, progressAnim } = options;
  const latest = useLatestRef(options);
  const [values] = useState(() => {
    const { width, height } = sizeFor(options);
    return {
      widthAnim: new Animated.Value(width),
      heightAnim: new Animated.Value(height),
      scaleAnim: new Animated.Value(1),
      maskScaleAnim: new Animated.Value(1),
    };
  });
  const [isProcessing, setProcessing] = useState(recorderStatus === PROCESSING);
  const [isGrown, setGrown] = useState(false);
  const isComplete = useIsComplete(progressAnim);
  const isWaitOver = recorderStatus === SUCCESS && isComplete;

  useEffect(() => {
    const { widthAnim, heightAnim, scaleAnim, maskScaleAnim } = values;
    const moveTo = ({ width, height }: Size, onEnd?: () => void) =>
      Animated.parallel([
        run(widthAnim, width, MOVE),
        run(heightAnim, height, MOVE),
        run(scaleAnim, 1, MOVE, true),
      ]).start(({ finished }) => finished && onEnd?.());
    const rest = () => {
      setProcessing(false);
      maskScaleAnim.setValue(1);
      moveTo(latest.current.idleSize);
    };

    switch (recorderStatus) {
      case IDLE:
      case STARTING:
      case ERROR:
        rest();
        return;
      case RECORDING:
        setProcessing(false);
        moveTo(latest.current.recordingSize, () => setGrown(true));
        return () => setGrown(false);
      case PROCESSING:
        setProcessing(true);
        moveTo(sizeFor({ ...latest.current, recorderStatus, processMode }));
        return;
      case SUCCESS:
        // First the wait is seen to end.
        if (isWaitOver) rest();
        return;
    }
  }, [recorderStatus, processMode, isWaitOver, values, latest]);

  // Levels come ten times a second: they move the button without a new drawing.
  useEffect(() => {
    if (!isGrown) return;
    const pulse = (level: number | undefined) => {
      if (level === undefined || !Number.isFinite(level)) return;
      const { calculateScaleAnimValue, calculateMaskScaleAnimValue } = latest.current;
      run(values.scaleAnim, calculateScaleAnimValue(level), 150, true).start();
      run(values.maskScaleAnim, calculateMaskScaleAnimValue(level), 200, true).start();
    };
    const levelIn = (state: VoiceRecorderStateRecord) => state.audioRipplesData?.[MIDDLE_LEVEL];
    pulse(levelIn(useVoiceRecorderState.getState()));
    return useVoiceRecorderState.subscribe((now, before) => {
      if (levelIn(now) !== levelIn(before)) pulse(levelIn(now));
    });
  }, [isGrown, values, latest]);

  const isLabelShown =
    recorderStatus === PROCESSING || (recorderStatus === SUCCESS && isProcessing && !isWaitOver);
  return {
    ...values,
    bgColorAnim: useStatusColor(recorderStatus),
    /** What the server does, as long as the button says so. */
    processText: isLabelShown ? processLabel(processMode) : null,
    /** The button has its full size and follows the voice. */
    isGrown: isGrown && recorderStatus === RECORDING,
  };
}

/** An animated value tells what it holds only to those who have listened. */
function useIsComplete(progressAnim: Animated.Value): boolean {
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
  // An ordinary state would draw the button a little later than the controls around it.
  return useSyncExternalStore(subscribe, () => isComplete.current);
}

function run(value: Animated.Value, toValue: number, duration: number, useNativeDriver = false) {
  return Animated.timing(value, { toValue, duration, useNativeDriver });
}

type Moment = VoiceButtonSizes & Pick<Options, "recorderStatus" | "processMode">;

function sizeFor({ recorderStatus, processMode, ...sizes }: Moment): Size {
  const { size } = LOOKS[recorderStatus];
  const isSearching = processMode === VoiceProcessModeEnum.SEARCHING;
  return sizes[size === "thinkingSize" && isSearching ? "searchingSize" : size];
}

/** The same in every language. */
export const processLabel = (mode?: VoiceProcessModeEnum) =>
  mode === VoiceProcessModeEnum.SEARCHING ? "Searching the web" : "Thinking";

interface Look {
  size: keyof VoiceButtonSizes;
  color: keyof KeyboardColors;
}

const LOOKS: Record<VoiceRecorderStatusEnum, Look> = {
  [IDLE]: { size: "idleSize", color: "text" },
  [STARTING]: { size: "idleSize", color: "disabledText" },
  [RECORDING]: { size: "recordingSize", color: "text" },
  [PROCESSING]: { size: "thinkingSize", color: "strong" },
  [SUCCESS]: { size: "idleSize", color: "text" },
  [ERROR]: { size: "idleSize", color: "text" },
};

/** Fades from each colour to the next. */
function useStatusColor(status: VoiceRecorderStatusEnum) {
  const color = useKeyboardColors()[LOOKS[status].color];
  const [fade] = useState(() => new Animated.Value(1));
  const [colors, setColors] = useState([color, color]);
  if (colors[1] !== color) setColors([colors[1] as string, color]);
  // Before the new pair is seen: the fade still stands at the end of the last one.
  useLayoutEffect(() => {
    if (colors[0] === colors[1]) return;
    fade.setValue(0);
    run(fade, 1, FADE).start();
  }, [fade, colors]);
  return useMemo(
    () => fade.interpolate({ inputRange: [0, 1], outputRange: colors }),
    [fade, colors],
  );
}
