import { View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { voiceHistoryActions } from "../../../../services/history/voiceHistoryState";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import type { ConfirmDialogOptions } from "../../../../ui/overlays/useConfirmDialog";
import { RETENTION_OPTIONS, resolveRetentionChange } from "./historyRetention";
import { useHistoryRetention } from "./useHistoryRetention";

interface Props {
  hasRows: boolean;
  showConfirmDialog(options: ConfirmDialogOptions): void;
}

/**
 * Lets the user choose how long dictations are stored, and explains that they are stored only on
 * this device.
 */
export function KeepHistoryCard({ hasRows, showConfirmDialog }: Props) {
  const { t } = useTranslation();
  const currentDuration = useHistoryRetention();
  const getDurationLabel = (name: string) => t(`history__header__duration_${name}`);
  const currentOption = RETENTION_OPTIONS.find(({ duration }) => duration === currentDuration);

  const selectDuration = (duration: number, durationLabel: string) => {
    const onConfirm = () => voiceHistoryActions.keepHistoryFor(duration, true);
    switch (resolveRetentionChange(currentDuration, duration, hasRows)) {
      case "nothing":
        return;
      case "apply":
        return runWithErrorToast(voiceHistoryActions.keepHistoryFor(duration));
      case "askToTurnOff":
        return showConfirmDialog({
          title: t("history__header__turn_off_title"),
          message: t("history__header__turn_off_description"),
          confirmText: t("history__header__turn_off_confirm"),
          onConfirm,
        });
      case "askToDeleteOld":
        return showConfirmDialog({
          title: t("history__header__delete_old_title"),
          message: t("history__header__delete_old_description", { DURATION: durationLabel }),
          confirmText: t("history__header__delete_old_delete"),
          onConfirm,
        });
    }
  };
  const showOptions = () =>
    GlobalActionSheet.showOptions({
      description: t("history__header__set_duration_description"),
      descriptionClassName: "text-typography-primary",
      options: RETENTION_OPTIONS.map(({ name, duration }) => ({
        text: getDurationLabel(name),
        checked: duration === currentDuration,
        onPress: () => selectDuration(duration, getDurationLabel(name)),
      })),
    });
  return (
    <View className="mb-6 rounded-2xl bg-background-50">
      <Touchable
        className="flex-row items-center gap-3 rounded-2xl p-4"
        pressedClassName="bg-background-100"
        onPress={showOptions}
      >
        <AppIconSet.ComputerIcon size={20} className="text-typography-secondary" />
        <View className="min-w-0 shrink grow flex-row flex-wrap gap-x-3">
          <Text className="shrink grow text-md text-typography-primary leading-md">
            {t("history__header__keep_history")}
          </Text>
          <Text className="shrink text-md text-typography-tertiary leading-md">
            {getDurationLabel(currentOption?.name ?? "forever")}
          </Text>
        </View>
        <AppIconSet.ChevronRightIcon size={18} className="text-typography-secondary" />
      </Touchable>
      <View className="flex-row gap-3 px-4 pb-4">
        <AppIconSet.LockIcon size={20} className="text-typography-secondary" />
        <View className="shrink grow gap-1">
          <Text className="text-md text-typography-primary leading-md">
            {t("history__header__privacy_title")}
          </Text>
          <Text className="text-sm text-typography-tertiary leading-md">
            {t("history__header__privacy_description")}
          </Text>
        </View>
      </View>
    </View>
  );
}
