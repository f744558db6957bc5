import { StyleSheet, View } from "react-native";
import { appOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { GLOBAL_HEADER_HEIGHT, GLOBAL_HEADER_TOP } from "../header/headerLayout";
import { KeyboardPressable } from "../KeyboardPressable";
import { useKeyboardSettingsGuideState } from "../pages/keyboardSettingsGuide";
import { TextOnDark } from "../TextOnDark";
import { defineNotice } from "./KeyboardNotice";
import { useDisableKeysWhileMounted } from "./useDisableKeysWhileMounted";
import { useShouldShowGuide } from "./useShouldShowGuide";

/**
 * Tip about the page switcher. It appears after the user has switched from the voice page to a
 * typing page.
 */
export const switchBarTipNotice = defineNotice({
  useContent() {
    const isGuideVisible = useKeyboardSettingsGuideState((state) => state.visible);
    return useShouldShowGuide("hasFinishKeyboardSettingsGuide") && isGuideVisible
      ? "switchBar"
      : null;
  },
  Component: SwitchBarTipCard,
});

function SwitchBarTipCard() {
  const { t } = useTranslation();
  const { updateAppOnboardingState } = appOnboardingStateActions;
  useDisableKeysWhileMounted();
  const finishGuide = () => {
    fireAndForget(updateAppOnboardingState({ hasFinishKeyboardSettingsGuide: true }));
  };
  const { tip, tipButton, tipInfo, shadow } = useKeyboardColors();
  const cardStyle = { backgroundColor: tip, boxShadow: `0 6px 16px ${shadow}` };
  return (
    <View style={styles.overlay}>
      <View pointerEvents="none" style={[styles.pointer, { borderBottomColor: tip }]} />
      <View role="alert" aria-live="assertive" style={[styles.card, cardStyle]}>
        <KeyboardIcon name="info" width={20} height={20} color={tipInfo} />
        <TextOnDark style={styles.title}>
          {t("keyboard_onboarding__switch_bar_tip__title")}
        </TextOnDark>
        <KeyboardPressable
          role="button"
          hitSlop={10}
          pressRetentionOffset={12}
          onPress={finishGuide}
          style={({ pressed }) => [
            styles.button,
            { backgroundColor: tipButton },
            pressed && styles.pressed,
          ]}
        >
          <TextOnDark style={styles.buttonText}>
            {t("keyboard_onboarding__switch_bar_tip__got_it")}
          </TextOnDark>
        </KeyboardPressable>
      </View>
    </View>
  );
}

const CARD_TOP = GLOBAL_HEADER_TOP + GLOBAL_HEADER_HEIGHT + 8;

const styles = StyleSheet.create({
  overlay: StyleSheet.absoluteFill,
  pointer: {
    position: "absolute",
    top: CARD_TOP - 8,
    right: 36,
    borderLeftWidth: 7,
    borderRightWidth: 7,
    borderBottomWidth: 8,
    borderColor: "transparent",
  },
  card: {
    position: "absolute",
    top: CARD_TOP,
    left: 12,
    right: 18,
    minHeight: 68,
    flexDirection: "row",
    alignItems: "center",
    paddingVertical: 14,
    paddingHorizontal: 16,
    borderRadius: 12,
  },
  title: {
    flex: 1,
    marginLeft: 16,
    marginRight: 8,
    fontSize: 14,
    lineHeight: 20,
  },
  button: {
    minWidth: 32,
    height: 32,
    justifyContent: "center",
    paddingHorizontal: 12,
    borderRadius: 6,
  },
  buttonText: { fontSize: 14, lineHeight: 16 },
  pressed: { opacity: 0.8 },
});
