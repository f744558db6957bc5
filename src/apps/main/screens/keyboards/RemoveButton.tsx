import { useEffect, useState } from "react";
import { Animated } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { getMotionDuration } from "../../../../ui/motion";

const BUTTON_WIDTH = 28;

interface Props {
  /** Name of the keyboard that this button removes. */
  keyboardName: string;
  isVisible: boolean;
  onPress(): void;
}

/** Button that reveals the row's Delete button. */
export function RemoveButton({ keyboardName, isVisible, onPress }: Props) {
  const { t } = useTranslation();
  const [progress] = useState(() => new Animated.Value(isVisible ? 1 : 0));
  useEffect(() => {
    const toValue = isVisible ? 1 : 0;
    // The native driver can't animate a width.
    Animated.timing(progress, {
      toValue,
      duration: getMotionDuration(250),
      useNativeDriver: false,
    }).start();
  }, [isVisible, progress]);
  const width = progress.interpolate({ inputRange: [0, 1], outputRange: [0, BUTTON_WIDTH] });
  // While the button is hidden, a negative margin cancels out the gap to the next element.
  const marginRight = progress.interpolate({ inputRange: [0, 1], outputRange: [-8, 0] });
  return (
    <Animated.View
      pointerEvents={isVisible ? "auto" : "none"}
      aria-hidden={!isVisible}
      style={{ width, marginRight, opacity: progress, overflow: "hidden" }}
    >
      <Touchable
        aria-label={`${t("keyboard_settings__delete")}, ${keyboardName}`}
        // While the button is hidden, it must not get the focus, and screen readers must not
        // announce it.
        disabled={!isVisible}
        hitSlop={14}
        onPress={onPress}
      >
        <AppIconSet.RemoveCircleFilledIcon size={20} />
      </Touchable>
    </Animated.View>
  );
}
