import { Animated, StyleSheet } from "react-native";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../i18n/i18n";
import { triggerKeyboardHaptic } from "../../../keyboard-engine/haptics";
import { useIsDictationShown } from "../../../keyboard-engine/recording/voiceAnimations";
import { cancelRecording } from "../../../keyboard-engine/recording/voiceControls";
import { isDictationActive } from "../../../services/voice/dictation";
import { ActionButton } from "../shell/ActionButton";
import { ActionButtonIcon } from "../shell/ActionButtonIcon";
import { useGestureInfoStore } from "../shell/gestureInfo";
import { GLOBAL_HEADER_TOP } from "../shell/header/headerLayout";
import { useSelectModeContext } from "../shell/selectMode";
import { forgetLastTap } from "./ignoreRepeatedTap";

/**
 * Button that cancels a dictation, both during the recording and while the user waits for the
 * transcript.
 */
export function RecordingCancelButton() {
  const { t } = useTranslation();
  const isShown = useIsDictationShown();
  const { coveredOpacityAnim: opacity } = useSelectModeContext();
  const { recordDismissTap } = useGestureInfoStore().getState();
  if (!isShown) return null;
  const cancel = () => {
    // There is nothing to cancel if the transcript has already arrived. The button remains visible
    // until the progress animation ends.
    if (!isDictationActive()) return;
    triggerKeyboardHaptic();
    forgetLastTap();
    fireAndForget(cancelRecording());
  };
  return (
    <Animated.View
      onTouchEnd={({ nativeEvent }) => recordDismissTap(nativeEvent)}
      style={[styles.container, { opacity }]}
    >
      <ActionButton
        testID="cancel-recording"
        accessibilityLabel={t("common__cancel")}
        onPress={cancel}
      >
        <ActionButtonIcon name="close" width={20} height={20} />
      </ActionButton>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  container: { position: "absolute", top: GLOBAL_HEADER_TOP, right: 12 },
});
