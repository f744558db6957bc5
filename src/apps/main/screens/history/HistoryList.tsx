import { memo, useMemo } from "react";
import { FlatList } from "react-native";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import type { VoiceHistorySection } from "../../../../services/history/groupHistorySections";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import {
  useVoiceHistoryState,
  voiceHistoryActions,
} from "../../../../services/history/voiceHistoryState";
import { CustomSpinner } from "../../../../ui/controls/CustomSpinner";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import type { ConfirmDialogOptions } from "../../../../ui/overlays/useConfirmDialog";
import { DayTitle } from "./DayTitle";
import { formatTimeOfDay } from "./formatTimeOfDay";
import { HistoryItemRow } from "./HistoryItemRow";
import { HistoryListEmpty } from "./HistoryListEmpty";
import type { HistoryRowActions } from "./historyRowActions";
import { KeepHistoryCard } from "./KeepHistoryCard";
import { useToday } from "./useToday";

interface Props {
  openRowState: OpenRowState;
  actions: HistoryRowActions;
  showConfirmDialog(options: ConfirmDialogOptions): void;
}

const SPINNER_STYLE = { marginTop: 16, alignSelf: "center" } as const;

/** Item of the history list: the heading of a day, or a dictation. */
type ListItem = VoiceHistorySection | VoiceHistoryModel;

const isDaySection = (item?: ListItem): item is VoiceHistorySection =>
  !!item && "dateString" in item;

export const HistoryList = memo(function HistoryList({
  openRowState,
  actions,
  showConfirmDialog,
}: Props) {
  const { i18n } = useTranslation();
  const today = useToday();
  const data = useVoiceHistoryState((state) => state.data);
  // Assume that there are dictations while the history is loading, so that the user has to confirm
  // a shorter retention period.
  const mayHaveRows = useVoiceHistoryState(
    ({ data, isRefreshing }) => data.length > 0 || isRefreshing,
  );
  const isLoadingMore = useVoiceHistoryState(
    ({ isFetchingNextPage, hasNextPage }) => isFetchingNextPage && hasNextPage,
  );
  const items = useMemo(
    () =>
      voiceHistoryService
        .groupHistorySections(data)
        .flatMap((section): ListItem[] => [section, ...section.data]),
    [data],
  );
  const isSectionBoundary = (index: number) => !items[index] || isDaySection(items[index]);
  return (
    <FlatList
      data={items}
      keyExtractor={(item) => (isDaySection(item) ? item.dateString : item.id)}
      renderItem={({ item, index }) =>
        isDaySection(item) ? (
          <DayTitle time={item.timestamp} today={today} isFirst={index === 0} />
        ) : (
          <HistoryItemRow
            row={item}
            formattedTime={formatTimeOfDay(item.created_at ?? new Date(), i18n.language)}
            isFirst={isSectionBoundary(index - 1)}
            isLast={isSectionBoundary(index + 1)}
            openRowState={openRowState}
            actions={actions}
          />
        )
      }
      extraData={today}
      initialNumToRender={10}
      maxToRenderPerBatch={5}
      windowSize={7}
      // The list renders rows well in advance, so it doesn't need a scroll event for every frame.
      scrollEventThrottle={50}
      showsVerticalScrollIndicator={false}
      contentContainerClassName="grow px-4 pt-2 pb-8"
      ListHeaderComponent={
        <KeepHistoryCard hasRows={mayHaveRows} showConfirmDialog={showConfirmDialog} />
      }
      ListEmptyComponent={HistoryListEmpty}
      ListFooterComponent={isLoadingMore ? <CustomSpinner size={24} style={SPINNER_STYLE} /> : null}
      onEndReachedThreshold={0.5}
      onEndReached={() => fireAndForget(voiceHistoryActions.loadMoreHistory())}
    />
  );
});
