import { t } from "../../../../i18n/i18n";
import { userInfoService } from "../../../../services/account/userInfoService";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import type { ActionSheetOption } from "../../../../ui/overlays/sheet/ActionSheetButtonGroup";
import type { ConfirmDialogOptions } from "../../../../ui/overlays/useConfirmDialog";
import { getHistoryItemStatus } from "./getHistoryItemStatus";
import { retryHistoryItem } from "./historyRowActions";
import { hasShareableAudioFile, shareAudioFile } from "./shareAudioFile";
import { shareDebugFile } from "./shareDebugFile";
import { showDebugInfo } from "./showDebugInfo";

interface HistoryPageControls {
  openRowState: OpenRowState;
  showConfirmDialog(options: ConfirmDialogOptions): void;
}

/** Opens a sheet with further actions for a dictation. */
export async function showItemOptions(
  row: VoiceHistoryModel,
  pageControls: HistoryPageControls,
): Promise<void> {
  const options = row.audio_local_path
    ? await createRecordingOptions(row, row.audio_local_path, pageControls)
    : [];
  GlobalActionSheet.showOptions({ options: [...options, createDeleteOption(row, pageControls)] });
}

const createDeleteOption = (
  row: VoiceHistoryModel,
  { openRowState, showConfirmDialog }: HistoryPageControls,
): ActionSheetOption => ({
  icon: <AppIconSet.DeleteOutlineIcon size={20} className="text-error-main" />,
  text: t("history__actions__delete_transcript"),
  textClassName: "text-error-main",
  onPress() {
    openRowState.closeAll();
    showConfirmDialog({
      title: t("history__actions__delete_confirm_title"),
      message: t("history__actions__delete_confirm_description"),
      confirmText: t("history__actions__delete_confirm_delete"),
      onConfirm: () => voiceHistoryActions.deleteHistoryItem(row.id),
    });
  },
});

async function createRecordingOptions(
  row: VoiceHistoryModel,
  path: string,
  { openRowState }: HistoryPageControls,
): Promise<ActionSheetOption[]> {
  const isStaff = await userInfoService.isMorvexUser();
  const hasFile = await hasShareableAudioFile(path);
  const { isDismissed, isEmpty, isError } = getHistoryItemStatus(false, row);
  const fileOptionProps = { disabled: !hasFile, className: hasFile ? "" : "opacity-60" };
  const retryOption: ActionSheetOption = {
    ...fileOptionProps,
    icon: <AppIconSet.RefreshIcon size={20} className="text-typography-primary" />,
    text: t("history__actions__retry_transcript"),
    onPress() {
      openRowState.closeAll();
      retryHistoryItem(row);
    },
  };
  const shareOption: ActionSheetOption = {
    ...fileOptionProps,
    icon: <AppIconSet.ShareIcon size={20} className="text-typography-primary" />,
    text: t("history__actions__share_audio"),
    onPress: () => runWithErrorToast(shareAudioFile(row)),
  };
  const staffOptions: ActionSheetOption[] = [
    {
      text: t("history__actions__share_debug"),
      onPress: () => runWithErrorToast(shareDebugFile(row)),
    },
    {
      text: t("history__actions__show_debug"),
      onPress: () => runWithErrorToast(showDebugInfo(row)),
    },
  ];
  const hasRetryButton = isDismissed || isEmpty || isError;
  return [...(isStaff ? staffOptions : []), ...(hasRetryButton ? [] : [retryOption]), shareOption];
}
