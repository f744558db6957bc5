import { useEffect, useState } from "react";
import { Animated, Easing, StyleSheet } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { KeyboardPressable } from "../../shell/KeyboardPressable";
import { useInputMethodInfoState, useInputMethodInfoStore } from "../inputMethodInfo";
import { useTouchTarget } from "../touches/useTouchTarget";

export const PANEL_TOGGLE_WIDTH = 42;
const TURN_TIME = 220;

/** Shows all candidates in place of the keys, and the keys again. */
export function PanelToggle() {
  const { t } = useTranslation();
  const { text } = useKeyboardColors();
  const info = useInputMethodInfoStore();
  const isOpen = useInputMethodInfoState((state) => state.isCandidatePanelOpen);
  const [turn] = useState(() => new Animated.Value(isOpen ? 1 : 0));
  useEffect(() => {
    const animation = Animated.timing(turn, {
      toValue: isOpen ? 1 : 0,
      duration: TURN_TIME,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: true,
    });
    animation.start();
    return () => animation.stop();
  }, [turn, isOpen]);
  const rotate = turn.interpolate({ inputRange: [0, 1], outputRange: ["0deg", "-180deg"] });
  const offer = useTouchTarget(() => info.setState({ isCandidatePanelOpen: !isOpen }));
  return (
    <KeyboardPressable
      role="button"
      accessibilityLabel={t("common__more")}
      aria-expanded={isOpen}
      {...offer}
      style={styles.toggle}
    >
      <Animated.View style={{ transform: [{ rotate }] }}>
        <KeyboardIcon name="chevron-down" color={text} />
      </Animated.View>
    </KeyboardPressable>
  );
}

const styles = StyleSheet.create({
  toggle: {
    width: PANEL_TOGGLE_WIDTH,
    height: "100%",
    alignItems: "center",
    justifyContent: "center",
  },
});
