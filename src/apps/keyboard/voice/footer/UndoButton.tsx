import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { triggerKeyboardHaptic } from "../../../../keyboard-engine/haptics";
import { trackedTranscriptActions } from "../../../../keyboard-engine/transcript/trackedTranscriptActions";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";
import { CustomSpinner } from "../../../../ui/controls/CustomSpinner";
import { ActionButton } from "../../shell/ActionButton";
import { ActionButtonIcon } from "../../shell/ActionButtonIcon";

/** Undoes the last dictation or rewrite. */
export function UndoButton() {
  const { t } = useTranslation();
  const hasActions = useTrackedTranscriptState(({ contextStack }) => contextStack.length > 0);
  const isAllUndone = useTrackedTranscriptState(({ currentIndex }) => currentIndex < 0);
  const isUndoing = useTrackedTranscriptState((state) => state.isUndoing);
  if (!hasActions) return null;
  const undo = () => {
    triggerKeyboardHaptic();
    fireAndForget(trackedTranscriptActions.undoTrackedTranscript());
  };
  return (
    <ActionButton
      testID="undo"
      accessibilityLabel={t("common__undo")}
      disabled={isAllUndone}
      onPress={undo}
    >
      {isUndoing ? (
        <CustomSpinner size={24} />
      ) : (
        <ActionButtonIcon name="undo" disabled={isAllUndone} />
      )}
    </ActionButton>
  );
}
