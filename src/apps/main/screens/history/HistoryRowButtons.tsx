import { useTranslation } from "../../../../i18n/i18n";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { ListActionButton } from "../../../../ui/controls/swipe/ListActionButton";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import type { HistoryRowActions } from "./historyRowActions";

interface Props {
  row: VoiceHistoryModel;
  openRowState: OpenRowState;
  actions: HistoryRowActions;
}

/** Buttons that appear when the user swipes a row. */
export function HistoryRowButtons({ row, openRowState, actions }: Props) {
  const { t } = useTranslation();
  const createRowActionHandler = (action: (row: VoiceHistoryModel) => void) => () => {
    openRowState.closeAll();
    action(row);
  };
  return (
    <>
      {row.refined_text && (
        <ListActionButton
          className="bg-success-main"
          icon={<AppIconSet.CopyIcon size={20} className="text-background-0" />}
          title={t("history__actions__copy")}
          onPress={createRowActionHandler(actions.copy)}
        />
      )}
      <ListActionButton
        className="bg-feedback"
        icon={<AppIconSet.FeedbackIcon size={20} className="text-background-0" />}
        title={t("history__actions__feedback")}
        onPress={createRowActionHandler(actions.openFeedback)}
      />
      <ListActionButton
        className="bg-background-800"
        icon={<AppIconSet.MoreHorizIcon size={20} className="text-background-0" />}
        title={t("history__actions__more")}
        onPress={() => actions.showOptions(row)}
      />
    </>
  );
}
