import { useEffect, useState } from "react";
import { Animated, Easing, StyleSheet } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { getMotionDuration } from "../../../../ui/motion";
import { useKeyboardColors } from "../../keyboardColors";
import { KeyboardPressable } from "../../shell/KeyboardPressable";
import { useInputMethodInfoState, useInputMethodInfoStore } from "../inputMethodInfo";
import { useTouchTarget } from "../touches/useTouchTarget";

export const PANEL_TOGGLE_WIDTH = 42;
const ROTATION_DURATION_MS = 220;

/** Button that switches between the keys and the list of all candidates. */
export function CandidatePanelToggle() {
  const { t } = useTranslation();
  const { text } = useKeyboardColors();
  const infoStore = useInputMethodInfoStore();
  const isOpen = useInputMethodInfoState((state) => state.isCandidatePanelOpen);
  const [rotation] = useState(() => new Animated.Value(isOpen ? 1 : 0));
  useEffect(() => {
    const animation = Animated.timing(rotation, {
      toValue: isOpen ? 1 : 0,
      duration: getMotionDuration(ROTATION_DURATION_MS),
      easing: Easing.out(Easing.cubic),
      useNativeDriver: true,
    });
    animation.start();
    return () => animation.stop();
  }, [rotation, isOpen]);
  const rotate = rotation.interpolate({ inputRange: [0, 1], outputRange: ["0deg", "-180deg"] });
  const togglePanel = () => infoStore.setState({ isCandidatePanelOpen: !isOpen });
  const targetProps = useTouchTarget(togglePanel);
  return (
    <KeyboardPressable
      role="button"
      accessibilityLabel={t("common__more")}
      aria-expanded={isOpen}
      // Android offers these actions for elements with `aria-expanded`, but the app must handle
      // them itself.
      accessibilityActions={[{ name: isOpen ? "collapse" : "expand" }]}
      onAccessibilityAction={togglePanel}
      {...targetProps}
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
