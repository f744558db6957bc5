import { memo } from "react";
import { View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import type { VoiceHistoryModel } from "../../../../services/history/VoiceHistoryModel";
import { useVoiceRetryState } from "../../../../services/history/voiceRetryState";
import { ListActionButton } from "../../../../ui/controls/swipe/ListActionButton";
import type { OpenRowState } from "../../../../ui/controls/swipe/OpenRowState";
import { SwipeRow } from "../../../../ui/controls/swipe/SwipeRow";
import { Text } from "../../../../ui/controls/Text";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { HistoryItemInfo } from "./HistoryItemInfo";
import { HistoryRowButtons } from "./HistoryRowButtons";
import { historyItemStatus } from "./historyItemStatus";
import type { HistoryRowActions } from "./historyRowActions";
import { TextPlaceholder } from "./TextPlaceholder";

interface Props {
  row: VoiceHistoryModel;
  /** The time of day, which another time zone changes. */
  clock: string;
  isFirst: boolean;
  isLast: boolean;
  rows: OpenRowState;
  actions: HistoryRowActions;
}

/** One dictation. */
export const HistoryItemRow = memo(function HistoryItemRow(props: Props) {
  const { row, clock, isFirst, isLast, rows, actions } = props;
  const { t } = useTranslation();
  const isRetrying = useVoiceRetryState((retries) => row.id in retries);
  const { isDismissed, isEmpty, isError, message } = historyItemStatus(isRetrying, row);
  const hasText = Boolean(row.refined_text);
  const isLost = isDismissed || isEmpty || isError;

  const press = () => {
    if (isRetrying) return;
    if (hasText) actions.copy(row);
    else if (row.status === "error" || row.status === "dismissed") actions.retry(row);
  };
  return (
    <SwipeRow
      id={row.id}
      rows={rows}
      isFirst={isFirst}
      isLast={isLast}
      onPress={press}
      buttonCount={hasText ? 3 : 2}
      buttons={() => <HistoryRowButtons row={row} rows={rows} actions={actions} />}
    >
      <View className="min-w-0 shrink grow gap-1">
        <Text className="text-typography-secondary text-xs leading-xs">{clock}</Text>
        {isRetrying ? (
          <TextPlaceholder />
        ) : (
          <Text
            className={mergeClasses(
              "text-md text-typography-primary leading-xl",
              (isEmpty || isDismissed || !hasText) && "text-typography-tertiary",
              isError && "text-error-main",
            )}
          >
            {message ? t(message) : row.words}
            {(isDismissed || isEmpty) && <HistoryItemInfo isDismissed={isDismissed} />}
          </Text>
        )}
      </View>
      {row.audio_local_path && isLost && <RetryButton onPress={() => actions.retry(row)} />}
    </SwipeRow>
  );
});

function RetryButton({ onPress }: { onPress(): void }) {
  const { t } = useTranslation();
  return (
    <ListActionButton
      className="h-14 bg-accent-soft"
      icon={<AppIconSet.RefreshIcon size={20} className="text-accent-main" />}
      title={t("history__item__retry")}
      titleClassName="text-accent-main"
      onPress={onPress}
    />
  );
}
