import { createContext, type ReactNode, useContext, useMemo, useState } from "react";
import { Animated, Easing } from "react-native";
import type { VoiceSessionModeEnum } from "../../../foundation/native/stored/voiceEnums";
import { getMotionDuration } from "../../../ui/motion";
import { useGestureInfoStore } from "./gestureInfo";

/** Mode that the finger is pointing at: dictation or translation. Null if it is neither. */
export type SelectedMode =
  VoiceSessionModeEnum.TRANSCRIPT | VoiceSessionModeEnum.TRANSLATION | null;

/**
 * State of the panel that opens after a long press on the voice button. In this panel, the user
 * selects dictation or translation.
 */
export interface SelectModeContextValue {
  isShow: boolean;
  sessionMode: SelectedMode;
  opacityAnim: Animated.Value;
  /** Opacity of the controls behind the panel. */
  coveredOpacityAnim: Animated.AnimatedSubtraction<number>;
  translateYAnim: Animated.Value;
  setIsShow(isShow: boolean): void;
  setSessionMode(mode: SelectedMode): void;
}

const FADE_DURATION_MS = 100;
const SLIDE_DURATION_MS = 200;
const INITIAL_TRANSLATE_Y = 400;

const SelectModeContext = createContext<SelectModeContextValue>({
  isShow: false,
  sessionMode: null,
  opacityAnim: new Animated.Value(1),
  coveredOpacityAnim: Animated.subtract(1, 1),
  translateYAnim: new Animated.Value(0),
  setIsShow: () => {},
  setSessionMode: () => {},
});

export function SelectModeProvider({ children }: { children: ReactNode }) {
  const gestureStore = useGestureInfoStore();
  const [isShow, setShown] = useState(false);
  const [sessionMode, setSessionMode] = useState<SelectedMode>(null);
  const [animation] = useState(() => {
    const opacityAnim = new Animated.Value(0);
    const translateYAnim = new Animated.Value(INITIAL_TRANSLATE_Y);
    const fadeTo = (toValue: number) =>
      Animated.timing(opacityAnim, {
        toValue,
        duration: getMotionDuration(FADE_DURATION_MS),
        useNativeDriver: true,
      });

    function setIsShow(isShow: boolean) {
      if (!isShow) {
        // If the user has reopened the panel during the animation, `finished` is false and the
        // panel must stay visible.
        fadeTo(0).start(({ finished }) => finished && setShown(false));
        return;
      }
      setSessionMode(null);
      setShown(true);
      translateYAnim.setValue(gestureStore.getState().containerHeight / 3);
      const slideUp = Animated.timing(translateYAnim, {
        toValue: 0,
        duration: getMotionDuration(SLIDE_DURATION_MS),
        easing: Easing.out(Easing.cubic),
        useNativeDriver: true,
      });
      Animated.parallel([fadeTo(1), slideUp]).start();
    }
    const coveredOpacityAnim = Animated.subtract(1, opacityAnim);
    return { opacityAnim, coveredOpacityAnim, translateYAnim, setIsShow };
  });

  const value = useMemo(
    () => ({ ...animation, isShow, sessionMode, setSessionMode }),
    [animation, isShow, sessionMode],
  );
  return <SelectModeContext value={value}>{children}</SelectModeContext>;
}

export const useSelectModeContext = () => useContext(SelectModeContext);
