import { t } from "../../../../i18n/i18n";
import { userInfoService } from "../../../../services/account/userInfoService";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import type { ActionSheetOption } from "../../../../ui/overlays/sheet/ActionSheetButtonGroup";
import type { Question } from "../../../../ui/overlays/useConfirmDialog";
import { historyItemStatus } from "./historyItemStatus";
import { retryItem } from "./historyRowActions";
import { hasShareableAudioFile, shareAudioFile } from "./shareAudioFile";
import { shareDebugFile } from "./shareDebugFile";
import { showDebugInfo } from "./showDebugInfo";

interface Page {
  rows: OpenRowState;
  ask(question: Question): void;
}

/** All that can be done with one dictation. */
export async function showItemOptions(row: VoiceHistoryModel, page: Page): Promise<void> {
  const options = row.audio_local_path
    ? await recordingOptions(row, row.audio_local_path, page)
    : [];
  GlobalActionSheet.showOptions({ options: [...options, deletion(row, page)] });
}

const deletion = (row: VoiceHistoryModel, { rows, ask }: Page): ActionSheetOption => ({
  icon: <AppIconSet.DeleteOutlineIcon size={20} className="text-error-main" />,
  text: t("history__actions__delete_transcript"),
  textClassName: "text-error-main",
  onPress() {
    rows.closeAll();
    ask({
      title: t("history__actions__delete_confirm_title"),
      message: t("history__actions__delete_confirm_description"),
      confirmText: t("history__actions__delete_confirm_delete"),
      onConfirm: () => voiceHistoryActions.deleteHistoryItem(row.id),
    });
  },
});

async function recordingOptions(
  row: VoiceHistoryModel,
  path: string,
  { rows }: Page,
): Promise<ActionSheetOption[]> {
  const isStaff = await userInfoService.isMorvexUser();
  const hasFile = await hasShareableAudioFile(path);
  const { isDismissed, isEmpty, isError } = historyItemStatus(false, row);
  const needsFile = { disabled: !hasFile, className: hasFile ? "" : "opacity-60" };
  const retry: ActionSheetOption = {
    ...needsFile,
    icon: <AppIconSet.RefreshIcon size={20} className="text-typography-primary" />,
    text: t("history__actions__retry_transcript"),
    onPress() {
      rows.closeAll();
      retryItem(row);
    },
  };
  const share: ActionSheetOption = {
    ...needsFile,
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
  const hasOwnRetry = isDismissed || isEmpty || isError;
  return [...(isStaff ? staffOptions : []), ...(hasOwnRetry ? [] : [retry]), share];
}
