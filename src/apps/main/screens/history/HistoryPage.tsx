import { useNavigation } from "@react-navigation/native";
import { useEffect, useMemo, useState } from "react";
import { AppState } from "react-native";
import { IS_ANDROID } from "../../../../foundation/platformConstants";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import {
  useVoiceHistoryState,
  voiceHistoryActions,
} from "../../../../services/history/voiceHistoryState";
import { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { useConfirmDialog } from "../../../../ui/overlays/useConfirmDialog";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";
import { HistoryList } from "./HistoryList";
import { copyHistoryItem, type HistoryRowActions, retryHistoryItem } from "./historyRowActions";
import { PageActionsButton } from "./PageActionsButton";
import { showItemOptions } from "./showItemOptions";

/** Page that lists the user's dictations on this device. */
export function HistoryPage() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const hasData = useVoiceHistoryState(({ data }) => data.length > 0);
  const { showConfirmDialog, dialog } = useConfirmDialog();
  const [openRowState] = useState(() => new OpenRowState());
  useRefreshHistoryOnForeground();
  const actions = useMemo<HistoryRowActions>(
    () => ({
      copy: copyHistoryItem,
      retry: retryHistoryItem,
      openFeedback: (history) => navigation.navigate("Feedback", { history }),
      showOptions: (row) =>
        runWithErrorToast(showItemOptions(row, { openRowState, showConfirmDialog })),
    }),
    [navigation, openRowState, showConfirmDialog],
  );
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader
        leftNode={
          <PageHeaderTitle className="max-w-none font-bold text-2xl">
            {t("history__title")}
          </PageHeaderTitle>
        }
        rightNode={<PageActionsButton hasData={hasData} showConfirmDialog={showConfirmDialog} />}
      />
      <HistoryList
        openRowState={openRowState}
        actions={actions}
        showConfirmDialog={showConfirmDialog}
      />
      {dialog}
    </PageContainer>
  );
}

/**
 * Reloads the history when the page is mounted and when the app returns to the foreground, because
 * the keyboard may have added dictations. Does nothing on iOS.
 */
function useRefreshHistoryOnForeground(): void {
  useEffect(() => {
    if (!IS_ANDROID) return;
    const reloadHistory = () => fireAndForget(voiceHistoryActions.reloadHistory());
    reloadHistory();
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") reloadHistory();
    });
    return () => subscription.remove();
  }, []);
}
