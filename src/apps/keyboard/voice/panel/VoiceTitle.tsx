import { useEffect, useState } from "react";
import { Animated, type StyleProp, StyleSheet, type ViewStyle } from "react-native";
import { VoiceRecorderStatusEnum } from "../../../../foundation/native/stored/voiceEnums";
import { useTranslation } from "../../../../i18n/i18n";
import { opacityAnim } from "../../../../keyboard-engine/recording/voiceAnimations";
import { isDictationActive } from "../../../../services/voice/dictation";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { Text } from "../../../../ui/controls/Text";
import { getMotionDuration } from "../../../../ui/motion";
import { useKeyboardColors } from "../../keyboardColors";
import { VOICE_IDLE_SIZE } from "../button/voiceButtonSizes";
import { useSessionCountdown } from "../useSessionCountdown";

const { IDLE, STARTING, RECORDING, PROCESSING, SUCCESS, ERROR } = VoiceRecorderStatusEnum;

const TITLES: Record<VoiceRecorderStatusEnum, string | null> = {
  [IDLE]: "voice_dictation__speak_title__tap_to_speak",
  [SUCCESS]: "voice_dictation__speak_title__tap_to_speak",
  [ERROR]: "voice_dictation__speak_title__tap_to_speak",
  [STARTING]: "voice_dictation__speak_title__prepare_to_record",
  [RECORDING]: "voice_dictation__speak_title__tap_again_to_finish",
  // There is no title during processing, because the button itself displays the progress.
  [PROCESSING]: null,
};

/**
 * Title of the voice button. It says what the next tap does, or how much recording time is left.
 * `style` applies only while no dictation is active.
 */
export function VoiceTitle({ style }: { style?: StyleProp<ViewStyle> }) {
  const { t } = useTranslation();
  const { secondaryText } = useKeyboardColors();
  const status = useVoiceRecorderState((state) => state.status);
  const countdown = useSessionCountdown();
  const isIdle = !isDictationActive({ status });
  const fadeInOpacity = useDelayedFadeIn(isIdle);
  const text = [styles.text, { color: secondaryText }];

  if (status !== RECORDING) {
    const title = TITLES[status];
    return (
      <Animated.View
        pointerEvents="none"
        style={[
          styles.title,
          styles.overButton,
          isIdle && [{ opacity: Animated.multiply(opacityAnim, fadeInOpacity) }, style],
        ]}
      >
        {title && <Text style={text}>{t(title)}</Text>}
      </Animated.View>
    );
  }
  return (
    <Animated.View
      pointerEvents="none"
      style={[
        styles.title,
        styles.atBottom,
        countdown !== "" && styles.balanced,
        { opacity: opacityAnim.interpolate(TITLE_OPACITY_RANGES) },
      ]}
    >
      {countdown ? (
        <>
          <Text style={text}>
            {`${t("voice_dictation__speak_title__transcription_session_will_end_in")} `}
          </Text>
          <Text style={[text, styles.countdown]}>{countdown}</Text>
        </>
      ) : (
        <Text style={text}>{t("voice_dictation__speak_title__tap_again_to_finish")}</Text>
      )}
    </Animated.View>
  );
}

/**
 * Fades in the title of a recording only after the footer has faded out, because both are at the
 * same position.
 */
const TITLE_OPACITY_RANGES = { inputRange: [0, 0.5, 1], outputRange: [1, 0, 0] };

/**
 * How long the large recording button takes to shrink. The title fades in afterwards, because the
 * button would overlap it.
 */
const BUTTON_SHRINK_DURATION_MS = 200;

function useDelayedFadeIn(isIdle: boolean): Animated.Value {
  const [fadeInOpacity] = useState(() => new Animated.Value(isIdle ? 1 : 0));
  useEffect(() => {
    if (!isIdle) {
      fadeInOpacity.setValue(0);
      return;
    }
    const options = {
      toValue: 1,
      delay: getMotionDuration(BUTTON_SHRINK_DURATION_MS),
      duration: getMotionDuration(100),
      useNativeDriver: true,
    };
    const animation = Animated.timing(fadeInOpacity, options);
    animation.start();
    return () => animation.stop();
  }, [isIdle, fadeInOpacity]);
  return fadeInOpacity;
}

const styles = StyleSheet.create({
  title: {
    position: "absolute",
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    alignContent: "center",
    justifyContent: "center",
  },
  overButton: {
    height: 16,
    transform: [{ translateY: -(VOICE_IDLE_SIZE.height / 2 + 8 + 16) }],
  },
  atBottom: { bottom: 0, height: 48 },
  // Compensates for the empty space after the countdown, because its box is wider than its digits.
  balanced: { paddingLeft: 12 },
  text: { fontSize: 14, lineHeight: 16 },
  countdown: { width: 50, fontVariant: ["tabular-nums"] },
});
