import { Animated, StyleSheet } from "react-native";
import { runBeside } from "../../../foundation/tasks/runBeside";
import { triggerKeyboardHaptic } from "../../../keyboard-engine/haptics";
import { useVoiceRecorderActions } from "../../../keyboard-engine/recording/keyboardRecorderHooks";
import { ActionButton } from "../shell/ActionButton";
import { ActionButtonIcon } from "../shell/ActionButtonIcon";
import { useIsRecorderBusy } from "../shell/dictationUnderWay";
import { GLOBAL_HEADER_TOP } from "../shell/header/headerLayout";
import { useSelectModeContext } from "../shell/selectMode";

/** Gives up what is being said, or the text that is awaited. */
export function RecordingCancelButton() {
  const isRunning = useIsRecorderBusy();
  const { coveredOpacityAnim: opacity } = useSelectModeContext();
  const { cancelRecording } = useVoiceRecorderActions();
  if (!isRunning) return null;
  const cancel = () => {
    triggerKeyboardHaptic();
    runBeside(cancelRecording());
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
