import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../../../../foundation/native/stored/voiceEnums";
import { useTranslation } from "../../../../i18n/i18n";
import { useUserInfoState } from "../../../../services/account/userInfoState";
import { useIsDictationActive } from "../../../../services/voice/dictation";
import { useVoiceRecorderState } from "../../../../services/voice/voiceRecorderStore";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";

/** Displays the target language while the user dictates a translation. */
export function TranslatingBadge({ style }: { style?: StyleProp<ViewStyle> }) {
  const { t } = useTranslation();
  const { text, textOnPrimary } = useKeyboardColors();
  const isTranslating = useIsDictationActive(VoiceSessionModeEnum.TRANSLATION);
  const isRecording = useVoiceRecorderState(
    ({ status }) => status === VoiceRecorderStatusEnum.RECORDING,
  );
  const targetLanguage = useUserInfoState(
    (user) => user.translation_settings?.target_languages?.[0],
  );
  if (!isTranslating || !isRecording) return null;
  const language = targetLanguage ? t(`language__language_name__${targetLanguage}`) : "";
  return (
    <View pointerEvents="none" style={[styles.container, style]}>
      <View style={[styles.pill, { backgroundColor: text }]}>
        <Text
          numberOfLines={2}
          adjustsFontSizeToFit
          style={[styles.text, { color: textOnPrimary }]}
        >
          {t("voice_dictation__translation_title__translating_to", { LANGUAGE_CODE: language })}
        </Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  // Positioned between the logo and the cancel button.
  container: {
    position: "absolute",
    top: -2,
    left: 76,
    right: 76,
    height: 48,
    alignItems: "center",
    justifyContent: "center",
  },
  pill: { paddingHorizontal: 14, paddingVertical: 9, borderRadius: 20 },
  text: { fontSize: 12, lineHeight: 14, textAlign: "center" },
});
