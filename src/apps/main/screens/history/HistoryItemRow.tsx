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
import { getHistoryItemStatus } from "./getHistoryItemStatus";
import { HistoryRowButtons } from "./HistoryRowButtons";
import type { HistoryRowActions } from "./historyRowActions";
import { MissingTextInfoButton } from "./MissingTextInfoButton";
import { TextPlaceholder } from "./TextPlaceholder";

/** Aligns each paragraph of a transcript by its own language instead of the app's language. */
const TRANSCRIPT_STYLE = { textAlign: "auto" } as const;

interface Props {
  row: VoiceHistoryModel;
  /**
   * Time of the dictation. Passed as a prop, so that the row re-renders when the time zone changes.
   */
  formattedTime: string;
  isFirst: boolean;
  isLast: boolean;
  openRowState: OpenRowState;
  actions: HistoryRowActions;
}

/** Row of the history list. Displays one dictation. */
export const HistoryItemRow = memo(function HistoryItemRow(props: Props) {
  const { row, formattedTime, isFirst, isLast, openRowState, actions } = props;
  const { t } = useTranslation();
  const isRetrying = useVoiceRetryState((retries) => row.id in retries);
  const { isDismissed, isEmpty, isError, message } = getHistoryItemStatus(isRetrying, row);
  const hasText = Boolean(row.refined_text);
  const shouldOfferRetry = isDismissed || isEmpty || isError;

  const handlePress = () => {
    if (isRetrying) return;
    if (hasText) actions.copy(row);
    else if (isError || isDismissed) actions.retry(row);
  };
  return (
    <SwipeRow
      id={row.id}
      openRowState={openRowState}
      isFirst={isFirst}
      isLast={isLast}
      onPress={handlePress}
      buttonCount={hasText ? 3 : 2}
      renderButtons={() => (
        <HistoryRowButtons row={row} openRowState={openRowState} actions={actions} />
      )}
    >
      <View className="min-w-0 shrink grow gap-1">
        <Text className="text-typography-secondary text-xs leading-xs">{formattedTime}</Text>
        {isRetrying ? (
          <TextPlaceholder />
        ) : (
          <Text
            className={mergeClasses(
              "text-md text-typography-primary leading-xl",
              (isDismissed || !hasText) && "text-typography-tertiary",
              isError && "text-error-main",
            )}
            style={message ? undefined : TRANSCRIPT_STYLE}
          >
            {message ? t(message) : row.trimmedText}
            {(isDismissed || isEmpty) && <MissingTextInfoButton isDismissed={isDismissed} />}
          </Text>
        )}
      </View>
      {row.audio_local_path && shouldOfferRetry && (
        <RetryButton onPress={() => actions.retry(row)} />
      )}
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
