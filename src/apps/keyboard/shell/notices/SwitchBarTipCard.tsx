import { Pressable, StyleSheet, View } from "react-native";
import { useAppOnboardingStateActions } from "../../../../foundation/state/appOnboardingState";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { GLOBAL_HEADER_HEIGHT, GLOBAL_HEADER_TOP } from "../header/headerLayout";
import { TEXT_COLOR } from "./noticeLook";
import { useKeysDisabled } from "./useKeysDisabled";

/** Points at the page switcher once the user has come to a typing page. */
export function SwitchBarTipCard() {
  const { t } = useTranslation();
  const { updateAppOnboardingState } = useAppOnboardingStateActions();
  useKeysDisabled();
  const finish = () => {
    updateAppOnboardingState({ hasFinishKeyboardSettingsGuide: true }).catch(() => {});
  };
  return (
    <View style={styles.overlay}>
      <View pointerEvents="none" style={styles.pointer} />
      <View style={styles.card}>
        <KeyboardIcon name="info" width={20} height={20} color="rgba(37, 99, 235, 1)" />
        <Text style={styles.title}>{t("keyboard_onboarding__switch_bar_tip__title")}</Text>
        <Pressable
          role="button"
          hitSlop={10}
          pressRetentionOffset={12}
          onPress={finish}
          style={({ pressed }) => [styles.button, pressed && styles.pressed]}
        >
          <Text style={styles.buttonText}>{t("keyboard_onboarding__switch_bar_tip__got_it")}</Text>
        </Pressable>
      </View>
    </View>
  );
}

const CARD_TOP = GLOBAL_HEADER_TOP + GLOBAL_HEADER_HEIGHT + 8;
const CARD_COLOR = "rgba(29, 26, 26, 1)";

const styles = StyleSheet.create({
  overlay: { ...StyleSheet.absoluteFill, zIndex: 50 },
  pointer: {
    position: "absolute",
    top: CARD_TOP - 8,
    right: 36,
    borderLeftWidth: 7,
    borderRightWidth: 7,
    borderBottomWidth: 8,
    borderColor: "transparent",
    borderBottomColor: CARD_COLOR,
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
    backgroundColor: CARD_COLOR,
    boxShadow: "0 6px 16px rgba(0, 0, 0, 0.22)",
  },
  title: {
    flex: 1,
    marginLeft: 16,
    marginRight: 8,
    color: TEXT_COLOR,
    fontSize: 14,
    lineHeight: 20,
  },
  button: {
    minWidth: 32,
    height: 32,
    justifyContent: "center",
    paddingHorizontal: 12,
    borderRadius: 6,
    backgroundColor: "rgba(74, 70, 70, 1)",
  },
  buttonText: { color: TEXT_COLOR, fontSize: 14, lineHeight: 16 },
  pressed: { opacity: 0.8 },
});
