import { memo, useMemo } from "react";
import { FlatList, RefreshControl } from "react-native";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import type { UserDictionaryEntry } from "../../../../services/account/dictionary/fetchWords";
import {
  userDictionaryActions,
  useUserDictionaryState,
} from "../../../../services/account/dictionary/userDictionaryState";
import { useIsOnline } from "../../../../services/api/useIsOnline";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import type { ConfirmDialogOptions } from "../../../../ui/overlays/useConfirmDialog";
import { EmptyList } from "../../../../ui/page/EmptyList";
import { DictionaryItemRow } from "./DictionaryItemRow";
import { filterWords, type WordFilter } from "./filterWords";

interface Props {
  filter: WordFilter;
  openRowState: OpenRowState;
  onEdit(word: UserDictionaryEntry): void;
  showConfirmDialog(options: ConfirmDialogOptions): void;
}

export const DictionaryList = memo(function DictionaryList({
  filter,
  openRowState,
  onEdit,
  showConfirmDialog,
}: Props) {
  const { t } = useTranslation();
  const { data, loading } = useUserDictionaryState();
  const words = useMemo(() => filterWords(data, filter), [data, filter]);
  const showDeleteDialog = useMemo(
    () =>
      ({ term, user_dictionary_id }: UserDictionaryEntry) =>
        showConfirmDialog({
          title: t("dictionary__delete_dialog__title"),
          message: t("dictionary__delete_dialog__description", { TERM: term }),
          confirmText: t("dictionary__delete_dialog__delete"),
          onConfirm: () => userDictionaryActions.deleteWord(user_dictionary_id),
        }),
    [showConfirmDialog, t],
  );
  return (
    <FlatList
      data={words}
      keyExtractor={({ user_dictionary_id }) => String(user_dictionary_id)}
      renderItem={({ item, index }) => (
        <DictionaryItemRow
          word={item}
          isFirst={index === 0}
          isLast={index === words.length - 1}
          openRowState={openRowState}
          onEdit={onEdit}
          onDelete={showDeleteDialog}
        />
      )}
      initialNumToRender={10}
      maxToRenderPerBatch={5}
      windowSize={11}
      showsVerticalScrollIndicator={false}
      // Without the padding at the bottom, the button for adding a word would cover the last row.
      contentContainerClassName="grow px-4 pt-1"
      contentContainerStyle={{ paddingBottom: 96 }}
      refreshControl={
        <RefreshControl
          refreshing={loading}
          onRefresh={() => fireAndForget(userDictionaryActions.getAllWords())}
        />
      }
      ListEmptyComponent={DictionaryListEmpty}
    />
  );
});

/**
 * Message that is displayed if the list is empty. While the words are still loading, it appears
 * only if the device is offline.
 */
function DictionaryListEmpty() {
  const { t } = useTranslation();
  const { loading, hasLoaded } = useUserDictionaryState();
  const isOnline = useIsOnline();
  if (hasLoaded && !loading) {
    return (
      <EmptyList
        title={t("dictionary__empty__no_words")}
        description={t("dictionary__empty__description")}
      />
    );
  }
  if (isOnline) return null;
  return (
    <EmptyList
      title={t("home__network_disconnect__title")}
      description={t("home__network_disconnect__description")}
    />
  );
}
