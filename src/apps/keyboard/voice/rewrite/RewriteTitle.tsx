import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { VoiceRecorderStatusEnum } from "../../../../foundation/native/stored/voiceEnums";
import { IS_NARROW_SCREEN } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { useGestureInfoState } from "../../shell/gestureInfo";
import { useSessionCountdown } from "../useSessionCountdown";

const { STARTING, RECORDING } = VoiceRecorderStatusEnum;

/**
 * Title next to the rewrite button while the user speaks an instruction. It says what to do next,
 * or displays the remaining time.
 */
export function RewriteTitle({ style }: { style?: StyleProp<ViewStyle> }) {
  const { t } = useTranslation();
  const { text, secondaryText } = useKeyboardColors();
  const status = useVoiceRecorderState((state) => state.status);
  const countdown = useSessionCountdown();
  const maxWidth = useGestureInfoState((state) => state.containerWidth) - 150;
  if (status !== STARTING && status !== RECORDING) return null;

  const titleStyle = [styles.title, { color: text }];
  const subtitleStyle = [styles.subtitle, { color: secondaryText }];
  if (countdown) {
    return (
      <View pointerEvents="none" style={[styles.column, style]}>
        <Text style={[subtitleStyle, { maxWidth }]}>
          {/* The non-breaking space keeps the countdown on the line of the last word. */}
          {`${t("voice_rewrite__rewrite_title__transcription_session_will_end_in")}\u00a0`}
          <Text style={styles.countdown}>{countdown}</Text>
        </Text>
      </View>
    );
  }
  const nextStep = status === STARTING ? "prepare_to_record" : "tap_again_to_finish";
  return (
    <View pointerEvents="none" style={[styles.column, style]}>
      <Text style={titleStyle}>{t("voice_rewrite__rewrite_title__speak_to_edit")}</Text>
      <Text style={subtitleStyle}>{t(`voice_rewrite__rewrite_title__${nextStep}`)}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  column: {
    position: "absolute",
    right: 12,
    bottom: 0,
    height: 48,
    maxWidth: 280,
    justifyContent: "center",
    gap: 4,
  },
  title: IS_NARROW_SCREEN
    ? { fontSize: 14, lineHeight: 16, fontWeight: "600" }
    : { fontSize: 16, lineHeight: 20, fontWeight: "600" },
  subtitle: IS_NARROW_SCREEN ? { fontSize: 12, lineHeight: 14 } : { fontSize: 14, lineHeight: 16 },
  // Gives all digits the same width, so that the text doesn't move every second.
  countdown: { fontVariant: ["tabular-nums"] },
});
