import { useWindowDimensions, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import { CustomSwitch } from "../../../../ui/controls/CustomSwitch";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { useThrottle } from "../../../../ui/hooks/useThrottle";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { TOAST_INSET } from "../../../../ui/overlays/toasts/Toasts";
import { PAGE_HEADER_HEIGHT } from "../../../../ui/page/PageHeader";
import { keepActiveActions, useKeepActiveState } from "../../keepActive/keepActive";
import { getAudioCloseDelayOptionText } from "../keepActive/getAudioCloseDelayOptionText";
import { showKeepActiveModeSheet } from "../keepActive/showKeepActiveModeSheet";

const AUDIO_STATUS_TOAST_ID = "audio-status";

/**
 * Switch that keeps the main app ready to record for the keyboard on iOS. After a change, a banner
 * displays the new state for a few seconds.
 */
export function AudioStatusSwitch() {
  const { t } = useTranslation();
  const isActive = useKeepActiveState();
  const toggleKeepActive = useThrottle(
    () => {
      GlobalToast.show({
        id: AUDIO_STATUS_TOAST_ID,
        placement: "top",
        render: () => <AudioStatusBanner />,
      });
      const { enableKeepActive, disableKeepActive } = keepActiveActions;
      fireAndForget(isActive ? disableKeepActive() : enableKeepActive());
    },
    500,
    { trailing: false },
  );
  return (
    <CustomSwitch
      aria-label={t("account__audio__title")}
      width={51}
      height={31}
      padding={2}
      value={isActive}
      onValueChange={toggleKeepActive}
    />
  );
}

function AudioStatusBanner() {
  const { t } = useTranslation();
  const { top } = useSafeAreaInsets();
  const { width } = useWindowDimensions();
  const isActive = useKeepActiveState();
  const { iosKeepActiveMode, audioCloseDelaySeconds } = useAppSettingsState();
  const hasDelay = isActive && iosKeepActiveMode === "dynamicIsland";
  const delayText = hasDelay ? getAudioCloseDelayOptionText(audioCloseDelaySeconds) : "";
  const Icon = isActive ? AppIconSet.CheckCircleIcon : AppIconSet.DisabledCircleIcon;
  return (
    <View
      className="min-h-16 flex-row items-center gap-3 rounded-2xl bg-primary-main px-4 shadow-lg"
      // Display the banner below the page header, so that it doesn't cover the switch.
      style={{ width: width - 32, marginTop: top + PAGE_HEADER_HEIGHT - TOAST_INSET }}
    >
      <Icon size={24} className={isActive ? "text-success-main" : "text-error-main"} />
      <View className="flex-1">
        <Text className="font-semibold text-background-0 text-md">
          {t(`home__audio_status__${isActive ? "on" : "off"}_title`)}
        </Text>
        {delayText !== "" && <Text className="text-background-300 text-sm">{delayText}</Text>}
      </View>
      <Touchable
        aria-label={t("settings__title")}
        className="h-8 w-8 items-center justify-center rounded-lg"
        onPress={() => showKeepActiveModeSheet()}
      >
        <AppIconSet.SettingsIcon size={20} className="text-background-0" />
      </Touchable>
    </View>
  );
}
