import { useNavigation } from "@react-navigation/native";
import { useEffect } from "react";
import { playHapticFeedback } from "../../../../foundation/playHapticFeedback";
import {
  sharedLocalSettingsActions,
  useSharedLocalSettingsState,
} from "../../../../foundation/state/sharedLocalSettings";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import {
  syncKeyboardSettingsSnapshot,
  useKeyboardSettingsState,
} from "../../../../input-methods/settings/keyboardSettingsState";
import { CustomSwitch } from "../../../../ui/controls/CustomSwitch";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { sectionHeaderProps } from "./sectionHeaderProps";

export function KeyboardSectionCard() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const keyboardCount = useKeyboardSettingsState(({ entries }) => entries.length);
  const isHapticsEnabled = useSharedLocalSettingsState((state) => state.enableInputMethodHaptics);
  useEffect(() => fireAndForget(syncKeyboardSettingsSnapshot()), []);
  const { updateSharedLocalSettings } = sharedLocalSettingsActions;
  const changeHaptics = (enableInputMethodHaptics: boolean) =>
    runWithErrorToast(updateSharedLocalSettings({ enableInputMethodHaptics }));
  return (
    <SectionCard
      {...sectionHeaderProps}
      icon={AppIconSet.KeyboardIcon}
      title={t("keyboard_settings__title")}
      items={[
        {
          title: t("keyboard_settings__title"),
          extra: `${keyboardCount}`,
          chevron: AppIconSet.ChevronRightIcon,
          onPress: () => navigation.navigate("KeyboardSettings"),
        },
        {
          title: t("keyboard_settings__haptic_feedback"),
          isOn: isHapticsEnabled,
          onPress() {
            changeHaptics(!isHapticsEnabled);
            playHapticFeedback();
          },
          extra: (
            <CustomSwitch
              // Hidden from accessibility services, because the whole row already acts as a switch.
              aria-hidden
              focusable={false}
              width={50}
              height={28}
              padding={2}
              showThumbIcon={false}
              value={isHapticsEnabled}
              onValueChange={changeHaptics}
            />
          ),
        },
      ]}
    />
  );
}
