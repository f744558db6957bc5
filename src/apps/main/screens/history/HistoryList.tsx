import { memo, useMemo } from "react";
import { FlatList } from "react-native";
import { runBeside } from "../../../../foundation/tasks/runBeside";
import { useTranslation } from "../../../../i18n/i18n";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import {
  useVoiceHistoryState,
  voiceHistoryActions,
} from "../../../../services/history/voiceHistoryState";
import { CustomSpinner } from "../../../../ui/controls/CustomSpinner";
import type { OpenRows } from "../../../../ui/controls/swipe/OpenRows";
import { Text } from "../../../../ui/controls/Text";
import type { Question } from "../../../../ui/overlays/useQuestion";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { formatSectionTitle } from "./formatSectionTitle";
import { HistoryItemRow } from "./HistoryItemRow";
import { HistoryListEmpty } from "./HistoryListEmpty";
import type { HistoryRowActions } from "./historyRowActions";
import { KeepHistoryCard } from "./KeepHistoryCard";
import { useToday } from "./useToday";

interface Props {
  rows: OpenRows;
  actions: HistoryRowActions;
  ask(question: Question): void;
}

const SPINNER = { marginTop: 16, alignSelf: "center" } as const;

/** A day's date, or one of its dictations. */
type Item = string | VoiceHistoryModel;

export const HistoryList = memo(function HistoryList({ rows, actions, ask }: Props) {
  const { t } = useTranslation();
  const today = useToday();
  const data = useVoiceHistoryState((state) => state.data);
  const isLoadingMore = useVoiceHistoryState(
    ({ isFetchingNextPage, hasNextPage }) => isFetchingNextPage && hasNextPage,
  );
  const items = useMemo(
    () =>
      voiceHistoryService
        .groupHistorySections(data)
        .flatMap(({ dateString, data }): Item[] => [dateString, ...data]),
    [data],
  );
  const isTitle = (index: number) => typeof items[index] !== "object";
  return (
    <FlatList
      data={items}
      keyExtractor={(item) => (typeof item === "string" ? item : item.id)}
      renderItem={({ item, index }) =>
        typeof item === "string" ? (
          <Text
            role="heading"
            className={mergeClasses(
              "pb-3 font-bold text-typography-primary text-xl leading-xl",
              index > 0 && "pt-8",
            )}
          >
            {formatSectionTitle(item, t, today)}
          </Text>
        ) : (
          <HistoryItemRow
            row={item}
            isFirst={isTitle(index - 1)}
            isLast={isTitle(index + 1)}
            rows={rows}
            actions={actions}
          />
        )
      }
      extraData={today}
      initialNumToRender={10}
      maxToRenderPerBatch={5}
      windowSize={11}
      showsVerticalScrollIndicator={false}
      contentContainerClassName="grow px-4 pt-2 pb-8"
      ListHeaderComponent={<KeepHistoryCard hasRows={data.length > 0} ask={ask} />}
      ListEmptyComponent={HistoryListEmpty}
      ListFooterComponent={isLoadingMore ? <CustomSpinner size={24} style={SPINNER} /> : null}
      onEndReachedThreshold={0.5}
      onEndReached={() => runBeside(voiceHistoryActions.loadMoreHistory())}
    />
  );
});
