import { StyleSheet } from "react-native";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { trackedTranscriptActions } from "../../../../keyboard-engine/transcript/trackedTranscriptActions";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";
import { CustomSpinner } from "../../../../ui/controls/CustomSpinner";
import { ActionButton } from "../../shell/ActionButton";
import { ActionButtonIcon } from "../../shell/ActionButtonIcon";

/** Restores the last dictation or rewrite that the user has undone. */
export function RedoButton() {
  const { t } = useTranslation();
  const canRedo = useTrackedTranscriptState(
    ({ contextStack, currentIndex }) => currentIndex < contextStack.length - 1,
  );
  const isRedoing = useTrackedTranscriptState((state) => state.isRedoing);
  if (!canRedo) return null;
  const redo = () => {
    triggerKeyboardHaptic();
    fireAndForget(trackedTranscriptActions.redoTrackedTranscript());
  };
  return (
    <ActionButton testID="redo" accessibilityLabel={t("common__redo")} onPress={redo}>
      {isRedoing ? (
        <CustomSpinner size={24} />
      ) : (
        <ActionButtonIcon name="undo" style={styles.mirrored} />
      )}
    </ActionButton>
  );
}

const styles = StyleSheet.create({ mirrored: { transform: [{ scaleX: -1 }] } });
