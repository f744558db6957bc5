import { Animated, StyleSheet } from "react-native";
import { triggerKeyboardHaptic } from "../../../keyboard-engine/haptics";
import { useVoiceRecorderActions } from "../../../keyboard-engine/keyboardRecorderHooks";
import { VoiceRecorderStatusEnum } from "../../../services/voice/voiceEnums";
import { useVoiceRecorderState } from "../../../services/voice/voiceRecorderStore";
import { ActionButton } from "../shell/ActionButton";
import { ActionButtonIcon } from "../shell/ActionButtonIcon";
import { GLOBAL_HEADER_TOP } from "../shell/header/headerLayout";
import { useSelectModeContext } from "../shell/selectMode";

const { STARTING, RECORDING, PROCESSING } = VoiceRecorderStatusEnum;

/** Gives up what is being said, or the text that is awaited. */
export function RecordingCancelButton() {
  const isRunning = useVoiceRecorderState(
    ({ status }) => status === STARTING || status === RECORDING || status === PROCESSING,
  );
  const { coveredOpacityAnim: opacity } = useSelectModeContext();
  const { cancelRecording } = useVoiceRecorderActions();
  if (!isRunning) return null;
  const cancel = () => {
    triggerKeyboardHaptic();
    cancelRecording();
  };
  return (
    <Animated.View style={[styles.place, { opacity }]}>
      <ActionButton testID="cancel-recording" onPress={cancel}>
        <ActionButtonIcon name="close" width={20} height={20} />
      </ActionButton>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  place: { position: "absolute", top: GLOBAL_HEADER_TOP, right: 12 },
});
