import { useNavigation } from "@react-navigation/native";
import { useEffect, useMemo, useState } from "react";
import { AppState } from "react-native";
import { IS_ANDROID } from "../../../../foundation/platformConstants";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { useTranslation } from "../../../../i18n/i18n";
import {
  useVoiceHistoryState,
  voiceHistoryActions,
} from "../../../../services/history/voiceHistoryState";
import { OpenRows } from "../../../../ui/controls/swipe/OpenRows";
import { runAsked } from "../../../../ui/overlays/runAsked";
import { useQuestion } from "../../../../ui/overlays/useQuestion";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";
import { HistoryList } from "./HistoryList";
import { copyItem, type HistoryRowActions, retryItem } from "./historyRowActions";
import { PageActionsButton } from "./PageActionsButton";
import { showItemOptions } from "./showItemOptions";

/** Every sentence that was dictated on this phone. */
export function HistoryPage() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const hasData = useVoiceHistoryState(({ data }) => data.length > 0);
  const { ask, dialog } = useQuestion();
  const [rows] = useState(() => new OpenRows());
  useFreshHistory();
  const actions = useMemo<HistoryRowActions>(
    () => ({
      copy: copyItem,
      retry: retryItem,
      feedback: (history) => navigation.navigate("Feedback", { history }),
      more: (row) => runAsked(showItemOptions(row, { rows, ask })),
    }),
    [navigation, rows, ask],
  );
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader
        leftNode={
          <PageHeaderTitle className="max-w-none font-bold text-2xl">
            {t("history__title")}
          </PageHeaderTitle>
        }
        rightNode={<PageActionsButton hasData={hasData} ask={ask} />}
      />
      <HistoryList rows={rows} actions={actions} ask={ask} />
      {dialog}
    </PageContainer>
  );
}

/** The keyboard adds dictations while this app is away. */
function useFreshHistory(): void {
  useEffect(() => {
    if (!IS_ANDROID) return;
    const reload = () => runBeside(voiceHistoryActions.reloadHistory());
    reload();
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "active") reload();
    });
    return () => subscription.remove();
  }, []);
}
