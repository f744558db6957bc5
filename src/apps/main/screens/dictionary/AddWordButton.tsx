import { useEffect, useState } from "react";
import { Animated } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { Fab } from "../../../../ui/controls/fab/Fab";
import { FabIcon } from "../../../../ui/controls/fab/FabIcon";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { getMotionDuration } from "../../../../ui/motion";

const FADE_DURATION_MS = 150;

interface Props {
  /**
   * Hides the button while a row shows its swipe buttons, because it would cover those of the last
   * rows.
   */
  isHidden: boolean;
  onPress(): void;
}

export function AddWordButton({ isHidden, onPress }: Props) {
  const { t } = useTranslation();
  const [opacity] = useState(() => new Animated.Value(1));
  useEffect(() => {
    const toValue = isHidden ? 0 : 1;
    Animated.timing(opacity, {
      toValue,
      duration: getMotionDuration(FADE_DURATION_MS),
      useNativeDriver: true,
    }).start();
  }, [isHidden, opacity]);
  return (
    <Animated.View
      pointerEvents={isHidden ? "none" : "box-none"}
      aria-hidden={isHidden}
      style={{ position: "absolute", right: 0, bottom: 0, opacity }}
    >
      <Fab
        aria-label={t("dictionary__edit_dialog__add_word")}
        className="right-6 bottom-6 h-12 w-12"
        onPress={onPress}
      >
        <FabIcon as={AppIconSet.AddIcon} size={24} />
      </Fab>
    </Animated.View>
  );
}
