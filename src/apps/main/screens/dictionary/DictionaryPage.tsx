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
import { useFreshDictionary } from "./useFreshDictionary";

/** The names and words that dictations write the way their speaker does. */
export function DictionaryPage() {
  const { t } = useTranslation();
  const [filter, setFilter] = useState<WordFilter>("all");
  const [word, setWord] = useState<UserDictionaryEntry>();
  const [isEditing, setEditing] = useState(false);
  const [isRowOpen, setRowOpen] = useState(false);
  const [rows] = useState(() => new OpenRowState(setRowOpen));
  const { ask, dialog } = useConfirmDialog();
  useFreshDictionary();

  const edit = useCallback((word?: UserDictionaryEntry) => {
    setWord(word);
    setEditing(true);
  }, []);
  const close = useCallback(() => setEditing(false), []);
  const leave = useCallback(() => {
    close();
    setFilter("all");
  }, [close]);
  useFocusEffect(useCallback(() => leave, [leave]));
  useEffect(() => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state === "background") close();
    });
    return () => subscription.remove();
  }, [close]);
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
      <DictionaryList filter={filter} rows={rows} edit={edit} ask={ask} />
      <AddWordButton isAside={isRowOpen} onPress={() => edit()} />
      <EditDialog word={word} isOpen={isEditing} close={close} />
      {dialog}
    </PageContainer>
  );
}
