import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { useTranslation } from "../../../../i18n/i18n";
import { EmptyList } from "../../../../ui/page/EmptyList";

export function HistoryListEmpty() {
  const { t } = useTranslation();
  const isOff = useAppSettingsState(({ historyDurationSeconds }) => historyDurationSeconds === 0);
  const text = isOff ? "history__empty__never_keep" : "history__empty__no_dictations";
  return <EmptyList title={t(text).trim()} description={t(`${text}_description`)} />;
}
