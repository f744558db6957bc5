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
import { playImpact } from "../../foundation/playImpact";
import { useLatestRef } from "../hooks/useLatestRef";
import { AppIconSet } from "../icons/AppIconSet";
import { lightColors } from "../theme/colors";
import { THUMB_SHADOW } from "../theme/shadow";

interface Props extends ViewProps {
  value?: boolean;
  disabled?: boolean;
  /** Asks for the other value; the thumb moves once that comes back as `value`. */
  onValueChange?(value: boolean): void;
  width?: number;
  height?: number;
  /** Around the thumb. */
  padding?: number;
  activeBgColor?: string;
  inactiveBgColor?: string;
  activeCircleColor?: string;
  inactiveCircleColor?: string;
  showThumbIcon?: boolean;
  circleStyle?: StyleProp<ViewStyle>;
}

const MOVE = 200;
/** A finger that slides this far towards the side on which the thumb is has thought better of it. */
const AWAY = 10;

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
    ...view
  } = props;
  const size = height - 2 * padding;
  const iconSize = Math.min(20, size);
  const { position, isShownOn } = useThumb(value);
  const { widening, handlers, turn } = useTouch({ value, isShownOn, disabled, onValueChange });
  const between = <Output extends string | number>(off: Output, on: Output) =>
    position.interpolate({ inputRange: [0, 1], outputRange: [off, on] as string[] });
  const rest = padding + 1;
  const thumb = Animated.multiply(widening, size);
  // A wide thumb stays within the track's end.
  const left = Animated.subtract(
    position.interpolate({ inputRange: [0, 1], outputRange: [rest, width - size - rest] }),
    Animated.multiply(position, Animated.subtract(thumb, size)),
  );
  return (
    // A screen reader and a key press it as a whole; fingers belong to the track.
    <Pressable
      role="switch"
      aria-checked={value}
      disabled={disabled}
      onPress={turn}
      style={[{ width, height }, style]}
      {...view}
    >
      <Animated.View
        {...handlers}
        style={{
          flex: 1,
          justifyContent: "center",
          borderRadius: 100,
          overflow: "hidden",
          backgroundColor: between(inactiveBgColor, activeBgColor),
        }}
      >
        <Animated.View
          style={[
            {
              position: "absolute",
              left,
              width: thumb,
              height: size,
              alignItems: "center",
              justifyContent: "center",
              borderRadius: 100,
              backgroundColor: between(inactiveCircleColor, activeCircleColor),
              ...THUMB_SHADOW,
            },
            circleStyle,
          ]}
        >
          {showThumbIcon && (
            <View pointerEvents="none">
              {isShownOn ? (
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

/** Moves the thumb to the value; what it shows is the value at which it last came to rest. */
function useThumb(value: boolean) {
  const [position] = useState(() => new Animated.Value(value ? 1 : 0));
  const [isShownOn, setShownOn] = useState(value);
  useEffect(() => {
    const movement = move(position, value ? 1 : 0);
    movement.start(({ finished }) => finished && setShownOn(value));
    return () => movement.stop();
  }, [position, value]);
  return { position, isShownOn };
}

interface TouchOptions extends Pick<Props, "disabled" | "onValueChange"> {
  value: boolean;
  isShownOn: boolean;
}

function useTouch(options: TouchOptions) {
  const latest = useLatestRef(options);
  const [touch] = useState(() => {
    const widening = new Animated.Value(1);
    let isMeant = true;
    const narrow = () => move(widening, 1).start();
    const turn = () => {
      const { disabled, isShownOn, value, onValueChange } = latest.current;
      // While the thumb still moves, the other value is the one it moves to.
      if (disabled || isShownOn !== value) return;
      onValueChange?.(!isShownOn);
      playImpact();
    };
    const { panHandlers } = PanResponder.create({
      onStartShouldSetPanResponderCapture: () => true,
      onMoveShouldSetPanResponderCapture: () => true,
      onPanResponderTerminationRequest: () => true,
      onPanResponderGrant() {
        if (latest.current.disabled) return;
        isMeant = true;
        move(widening, 1.2).start();
      },
      onPanResponderMove(_, { dx }) {
        isMeant = latest.current.isShownOn ? dx < AWAY : dx > -AWAY;
      },
      onPanResponderRelease() {
        narrow();
        if (isMeant) turn();
      },
      // A list takes the touch over to scroll.
      onShouldBlockNativeResponder: () => false,
      onPanResponderTerminate: narrow,
    });
    return { widening, handlers: panHandlers, turn };
  });
  return touch;
}

/** Colours and widths cannot move on the phone's own side. */
const move = (value: Animated.Value, toValue: number) =>
  Animated.timing(value, {
    toValue,
    duration: MOVE,
    easing: Easing.linear,
    useNativeDriver: false,
  });
