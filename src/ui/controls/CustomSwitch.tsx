import { useEffect, useState } from "react";
import {
  Animated,
  Easing,
  PanResponder,
  Pressable,
  type StyleProp,
  View,
  type ViewProps,
  type ViewStyle,
} from "react-native";
import { playHapticFeedback } from "../../foundation/playHapticFeedback";
import { useLatestRef } from "../hooks/useLatestRef";
import { AppIconSet } from "../icons/AppIconSet";
import { getMotionDuration } from "../motion";
import { lightColors } from "../theme/colors";
import { THUMB_SHADOW } from "../theme/shadow";

interface Props extends ViewProps {
  value?: boolean;
  disabled?: boolean;
  /**
   * Called with the new value when the user toggles the switch. The thumb moves only after the
   * caller has updated `value`.
   */
  onValueChange?(value: boolean): void;
  width?: number;
  height?: number;
  /** Space around the thumb, in points. */
  padding?: number;
  activeBgColor?: string;
  inactiveBgColor?: string;
  activeCircleColor?: string;
  inactiveCircleColor?: string;
  showThumbIcon?: boolean;
  circleStyle?: StyleProp<ViewStyle>;
}

const ANIMATION_DURATION_MS = 200;
/** Sliding the thumb at least this far (in points) towards its current side cancels the toggle. */
const TOGGLE_CANCEL_DISTANCE = 10;

export function CustomSwitch(props: Props) {
  const {
    value = false,
    disabled,
    onValueChange,
    width = 40,
    height = 21,
    padding = 4,
    activeBgColor = lightColors.accent.main,
    inactiveBgColor = lightColors.primary.disable,
    activeCircleColor = lightColors.background.main,
    inactiveCircleColor = lightColors.background.main,
    showThumbIcon = true,
    style,
    circleStyle,
    ...viewProps
  } = props;
  const thumbSize = height - 2 * padding;
  const iconSize = Math.min(20, thumbSize);
  const { position, isThumbOn } = useThumbAnimation(value);
  const { thumbStretch, handlers, toggle } = useSwitchTouch({
    value,
    isThumbOn,
    disabled,
    onValueChange,
  });
  const interpolateColor = <Output extends string | number>(off: Output, on: Output) =>
    position.interpolate({ inputRange: [0, 1], outputRange: [off, on] as string[] });
  const thumbInset = padding + 1;
  const thumbWidth = Animated.multiply(thumbStretch, thumbSize);
  // Keeps the stretched thumb inside the track.
  const left = Animated.subtract(
    position.interpolate({
      inputRange: [0, 1],
      outputRange: [thumbInset, width - thumbSize - thumbInset],
    }),
    Animated.multiply(position, Animated.subtract(thumbWidth, thumbSize)),
  );
  return (
    // The `Pressable` handles screen readers and hardware keyboards. The track inside it handles
    // touches.
    <Pressable
      role="switch"
      aria-checked={value}
      disabled={disabled}
      onPress={toggle}
      style={[{ width, height }, style]}
      {...viewProps}
    >
      <Animated.View
        {...handlers}
        style={{
          flex: 1,
          justifyContent: "center",
          borderRadius: 100,
          overflow: "hidden",
          backgroundColor: interpolateColor(inactiveBgColor, activeBgColor),
        }}
      >
        <Animated.View
          style={[
            {
              position: "absolute",
              left,
              width: thumbWidth,
              height: thumbSize,
              alignItems: "center",
              justifyContent: "center",
              borderRadius: 100,
              backgroundColor: interpolateColor(inactiveCircleColor, activeCircleColor),
              ...THUMB_SHADOW,
            },
            circleStyle,
          ]}
        >
          {showThumbIcon && (
            <View pointerEvents="none">
              {isThumbOn ? (
                <AppIconSet.CheckIcon size={iconSize} fill={activeBgColor} />
              ) : (
                <AppIconSet.RemoveIcon size={iconSize} stroke={lightColors.typography.tertiary} />
              )}
            </View>
          )}
        </Animated.View>
      </Animated.View>
    </Pressable>
  );
}

/**
 * Animates the thumb to the position for `value`. `isThumbOn` changes only after the animation has
 * ended.
 */
function useThumbAnimation(value: boolean) {
  const [position] = useState(() => new Animated.Value(value ? 1 : 0));
  const [isThumbOn, setThumbOn] = useState(value);
  useEffect(() => {
    const animation = animateTo(position, value ? 1 : 0);
    animation.start(({ finished }) => finished && setThumbOn(value));
    return () => animation.stop();
  }, [position, value]);
  return { position, isThumbOn };
}

interface SwitchTouchOptions extends Pick<Props, "disabled" | "onValueChange"> {
  value: boolean;
  isThumbOn: boolean;
}

function useSwitchTouch(options: SwitchTouchOptions) {
  const latestOptions = useLatestRef(options);
  const [touch] = useState(() => {
    const thumbStretch = new Animated.Value(1);
    let shouldToggle = true;
    const resetThumbWidth = () => animateTo(thumbStretch, 1).start();
    const toggle = () => {
      const { disabled, isThumbOn, value, onValueChange } = latestOptions.current;
      // Ignore touches while the thumb is still moving, because `isThumbOn` isn't up to date yet.
      if (disabled || isThumbOn !== value) return;
      onValueChange?.(!isThumbOn);
      playHapticFeedback();
    };
    const { panHandlers } = PanResponder.create({
      onStartShouldSetPanResponderCapture: () => true,
      onMoveShouldSetPanResponderCapture: () => true,
      onPanResponderTerminationRequest: () => true,
      onPanResponderGrant() {
        if (latestOptions.current.disabled) return;
        shouldToggle = true;
        animateTo(thumbStretch, 1.2).start();
      },
      onPanResponderMove(_, { dx }) {
        shouldToggle = latestOptions.current.isThumbOn
          ? dx < TOGGLE_CANCEL_DISTANCE
          : dx > -TOGGLE_CANCEL_DISTANCE;
      },
      onPanResponderRelease() {
        resetThumbWidth();
        if (shouldToggle) toggle();
      },
      // Allow a surrounding list to take over the touch for scrolling.
      onShouldBlockNativeResponder: () => false,
      onPanResponderTerminate: resetThumbWidth,
    });
    return { thumbStretch, handlers: panHandlers, toggle };
  });
  return touch;
}

/** Animates on the JS thread, because the native driver can't animate the thumb's width. */
const animateTo = (value: Animated.Value, toValue: number) =>
  Animated.timing(value, {
    toValue,
    duration: getMotionDuration(ANIMATION_DURATION_MS),
    easing: Easing.linear,
    useNativeDriver: false,
  });
