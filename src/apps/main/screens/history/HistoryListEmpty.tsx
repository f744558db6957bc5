import { useTranslation } from "../../../../i18n/i18n";
import { KEEP_NOTHING } from "../../../../services/history/retention";
import { EmptyList } from "../../../../ui/page/EmptyList";
import { useHistoryRetention } from "./useHistoryRetention";

export function HistoryListEmpty() {
  const { t } = useTranslation();
  const isHistoryDisabled = useHistoryRetention() === KEEP_NOTHING;
  const titleKey = isHistoryDisabled
    ? "history__empty__never_keep"
    : "history__empty__no_dictations";
  return <EmptyList title={t(titleKey).trim()} description={t(`${titleKey}_description`)} />;
}
