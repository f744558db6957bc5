import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useState } from "react";
import { AppState } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import type { UserDictionaryEntry } from "../../../../services/account/dictionary/fetchWords";
import { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { useConfirmDialog } from "../../../../ui/overlays/useConfirmDialog";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";
import { AddWordButton } from "./AddWordButton";
import { DictionaryList } from "./DictionaryList";
import { DictionaryTabBar } from "./DictionaryTabBar";
import { EditDialog } from "./EditDialog";
import type { WordFilter } from "./filterWords";
import { useRefreshDictionary } from "./useRefreshDictionary";

/**
 * Screen with the user's dictionary. It contains words and names that the server has to spell
 * correctly in dictations.
 */
export function DictionaryPage() {
  const { t } = useTranslation();
  const [filter, setFilter] = useState<WordFilter>("all");
  const [editedWord, setEditedWord] = useState<UserDictionaryEntry>();
  const [isDialogOpen, setDialogOpen] = useState(false);
  const [isRowOpen, setRowOpen] = useState(false);
  const [openRowState] = useState(() => new OpenRowState(setRowOpen));
  const { showConfirmDialog, dialog } = useConfirmDialog();
  useRefreshDictionary();

  const openDialog = useCallback((word?: UserDictionaryEntry) => {
    setEditedWord(word);
    setDialogOpen(true);
  }, []);
  const closeDialog = useCallback(() => setDialogOpen(false), []);
  const resetPage = useCallback(() => {
    closeDialog();
    setFilter("all");
  }, [closeDialog]);
  useFocusEffect(useCallback(() => resetPage, [resetPage]));
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "background") closeDialog();
    });
    return () => subscription.remove();
  }, [closeDialog]);
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader
        leftNode={
          <PageHeaderTitle className="max-w-none font-bold text-2xl">
            {t("dictionary__title")}
          </PageHeaderTitle>
        }
      />
      <DictionaryTabBar activeTab={filter} onTabChange={setFilter} />
      <DictionaryList
        filter={filter}
        openRowState={openRowState}
        onEdit={openDialog}
        showConfirmDialog={showConfirmDialog}
      />
      <AddWordButton isHidden={isRowOpen} onPress={() => openDialog()} />
      <EditDialog word={editedWord} isOpen={isDialogOpen} onClose={closeDialog} />
      {dialog}
    </PageContainer>
  );
}
