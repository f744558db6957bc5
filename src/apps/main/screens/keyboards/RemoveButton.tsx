import { useEffect, useState } from "react";
import { Animated } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";

const BUTTON_WIDTH = 28;

interface Props {
  /** Of the keyboard. */
  keyboardName: string;
  isVisible: boolean;
  onPress(): void;
}

/** Lays open the button that deletes. */
export function RemoveButton({ keyboardName, isVisible, onPress }: Props) {
  const { t } = useTranslation();
  const [progress] = useState(() => new Animated.Value(isVisible ? 1 : 0));
  useEffect(() => {
    const toValue = isVisible ? 1 : 0;
    // A width cannot move on the phone's own side.
    Animated.timing(progress, { toValue, duration: 250, useNativeDriver: false }).start();
  }, [isVisible, progress]);
  const width = progress.interpolate({ inputRange: [0, 1], outputRange: [0, BUTTON_WIDTH] });
  // The row's gap belongs to the button, too.
  const marginRight = progress.interpolate({ inputRange: [0, 1], outputRange: [-8, 0] });
  return (
    <Animated.View
      pointerEvents={isVisible ? "auto" : "none"}
      aria-hidden={!isVisible}
      style={{ width, marginRight, opacity: progress, overflow: "hidden" }}
    >
      <Touchable
        aria-label={`${t("keyboard_settings__delete")}, ${keyboardName}`}
        // Unseen, it would still be reached by a key, and named with its row.
        disabled={!isVisible}
        hitSlop={14}
        onPress={onPress}
      >
        <AppIconSet.RemoveCircleFilledIcon size={20} />
      </Touchable>
    </Animated.View>
  );
}
