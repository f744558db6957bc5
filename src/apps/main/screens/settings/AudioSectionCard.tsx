import { View } from "react-native";
import { useAppSettingsState } from "../../../../foundation/settings/appSettingsState";
import { useTranslation } from "../../../../i18n/i18n";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { showKeepActiveModeSheet } from "../keepActive/showKeepActiveModeSheet";
import { sectionHeaderProps } from "./sectionHeaderProps";

/**
 * Settings for how the main app stays ready to record for the keyboard. Only needed on iOS, because
 * an iOS keyboard can't open the microphone itself.
 */
export function AudioSectionCard() {
  const { t } = useTranslation();
  const keepActiveMode = useAppSettingsState((state) => state.iosKeepActiveMode);
  const explanationTitle = t("home__voice_status__why_turn_on_title");
  const showExplanation = () =>
    GlobalActionSheet.showTitle({
      title: (
        <View className="flex-row items-center gap-2">
          <AppIconSet.InfoIcon size={20} className="text-typography-secondary" />
          <Text
            role="heading"
            className="shrink font-semibold text-md text-typography-primary leading-md"
          >
            {explanationTitle}
          </Text>
        </View>
      ),
      description: t("home__voice_status__why_turn_on_description"),
    });
  return (
    <View className="gap-2">
      <SectionCard
        {...sectionHeaderProps}
        icon={AppIconSet.MicrophoneOutlinedIcon}
        title={t("account__audio__title")}
        items={[
          {
            title: t("settings__audio__keep_talvoran_app_switching"),
            extra: t(
              keepActiveMode === "pictureInPicture"
                ? "settings__audio__keep_mode_picture_in_picture"
                : "settings__audio__keep_mode_dynamic_island",
            ),
            chevron: AppIconSet.ChevronRightIcon,
            onPress: () => showKeepActiveModeSheet(),
          },
        ]}
      />
      <Touchable className="self-start px-4" hitSlop={16} onPress={showExplanation}>
        <Text
          className="text-sm text-typography-tertiary underline"
          style={{ textDecorationStyle: "dotted" }}
        >
          {explanationTitle}
        </Text>
      </Touchable>
    </View>
  );
}
