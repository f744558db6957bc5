import { useNavigation } from "@react-navigation/native";
import { useEffect } from "react";
import { playImpact } from "../../../../foundation/playImpact";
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
import { sectionHeader } from "./sectionHeader";

export function KeyboardSectionCard() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const count = useKeyboardSettingsState(({ entries }) => entries.length);
  const areKeysFelt = useSharedLocalSettingsState((state) => state.enableInputMethodHaptics);
  useEffect(() => fireAndForget(syncKeyboardSettingsSnapshot()), []);
  const { updateSharedLocalSettings } = sharedLocalSettingsActions;
  const change = (enableInputMethodHaptics: boolean) =>
    runWithErrorToast(updateSharedLocalSettings({ enableInputMethodHaptics }));
  return (
    <SectionCard
      {...sectionHeader}
      icon={AppIconSet.KeyboardIcon}
      title={t("keyboard_settings__title")}
      items={[
        {
          title: t("keyboard_settings__title"),
          extra: `${count}`,
          chevron: AppIconSet.ChevronRightIcon,
          onPress: () => navigation.navigate("KeyboardSettings"),
        },
        {
          title: t("keyboard_settings__haptic_feedback"),
          isOn: areKeysFelt,
          onPress() {
            change(!areKeysFelt);
            playImpact();
          },
          extra: (
            <CustomSwitch
              // Accessibility services use the row.
              aria-hidden
              focusable={false}
              width={50}
              height={28}
              padding={2}
              showThumbIcon={false}
              value={areKeysFelt}
              onValueChange={change}
            />
          ),
        },
      ]}
    />
  );
}
