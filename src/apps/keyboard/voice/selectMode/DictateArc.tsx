import { useTranslation } from "../../../../i18n/i18n";
import { SelectModeArc } from "./SelectModeArc";
import type { ModeTargetProps } from "./useModeTarget";

export function DictateArc(props: ModeTargetProps) {
  const { t } = useTranslation();
  return <SelectModeArc side={-1} label={t("voice_dictation__select_mode__dictate")} {...props} />;
}
