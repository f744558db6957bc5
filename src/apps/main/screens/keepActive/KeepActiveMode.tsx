import { View } from "react-native";
import { AUDIO_CLOSE_DELAY_OPTIONS } from "../../../../foundation/appConstants";
import { reportFailure } from "../../../../foundation/errorReporting";
import type { AppSettings } from "../../../../foundation/native/stored/AppSettings";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { GlobalToast } from "../../../../ui/overlays/GlobalToast";
import { useKeepActiveActions } from "../../keepActive/keepActive";
import { DelayRow } from "./DelayRow";
import { getAudioCloseDelayOptionText } from "./getAudioCloseDelayOptionText";
import { KeepActivePipPreview } from "./KeepActivePipPreview";
import { ModeTab } from "./ModeTab";
import { SlidingPages } from "./SlidingPages";

interface KeepActiveModeProps {
  onChangeAudioCloseDelay?(delay: number): void;
}

/**
 * Lets the user choose how the main app stays ready for the keyboard: with an open microphone, or
 * with a picture-in-picture window.
 */
export function KeepActiveMode({ onChangeAudioCloseDelay }: KeepActiveModeProps) {
  const { t } = useTranslation();
  const { changeKeepActiveMode, changeAudioCloseDelay } = useKeepActiveActions();
  const { iosKeepActiveMode: mode, audioCloseDelaySeconds } = useAppSettingsState();
  const isPIP = mode === "pictureInPicture";

  const createErrorHandler = (actionName: string) => (error: unknown) => {
    reportFailure(`[KeepTalvoranActiveSheet] ${actionName} failed`, error);
    GlobalToast.error(t("messages__error__something_went_wrong"));
  };
  const createModeHandler = (newMode: AppSettings["iosKeepActiveMode"]) => () => {
    changeKeepActiveMode(newMode).catch(createErrorHandler("changeMode"));
  };
  const createDelayHandler = (delay: number) => () => {
    changeAudioCloseDelay(delay).catch(createErrorHandler("changeDelay"));
    onChangeAudioCloseDelay?.(delay);
  };

  return (
    <View className="gap-4 pb-2">
      <Text role="heading" className="text-center font-semibold text-lg text-typography-primary">
        {t("settings__audio__keep_talvoran_app_switching")}
      </Text>
      <View role="tablist" className="flex-row rounded-full bg-background-100 p-1">
        <ModeTab isSelected={!isPIP} onPress={createModeHandler("dynamicIsland")}>
          {t("settings__audio__keep_mode_dynamic_island")}
        </ModeTab>
        <ModeTab isSelected={isPIP} onPress={createModeHandler("pictureInPicture")}>
          {t("settings__audio__keep_mode_picture_in_picture")}
        </ModeTab>
      </View>
      <SlidingPages isSecondVisible={isPIP}>
        <View className="overflow-hidden rounded-2xl bg-background-100">
          {AUDIO_CLOSE_DELAY_OPTIONS.map(({ seconds }, index) => (
            <DelayRow
              key={seconds}
              isFirst={index === 0}
              isSelected={seconds === audioCloseDelaySeconds}
              onPress={createDelayHandler(seconds)}
            >
              {getAudioCloseDelayOptionText(seconds)}
            </DelayRow>
          ))}
        </View>
        <View className="flex-row items-center gap-3">
          <View className="flex-1 gap-2">
            {[1, 2, 3].map((bulletNumber) => (
              <Text key={bulletNumber} className="text-md text-typography-secondary">
                • {t(`settings__audio__pip_bullet_${bulletNumber}`)}
              </Text>
            ))}
          </View>
          <KeepActivePipPreview />
        </View>
      </SlidingPages>
    </View>
  );
}
