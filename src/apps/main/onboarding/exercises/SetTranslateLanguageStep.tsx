import { View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { getTranslationLanguage } from "../../../../i18n/translationLanguages";
import { useUserInfoState } from "../../../../services/account/userInfoState";
import { SectionCardItem } from "../../../../ui/controls/section/SectionCardItem";
import { Text } from "../../../../ui/controls/Text";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { mergeClasses } from "../../../../ui/theme/mergeClasses";
import { navigateTo } from "../../shell/navigation/navigateTo";
import { useOnboardingContext } from "../guide/OnboardingProvider";
import { PermissionStepCtaButton } from "../guide/PermissionStepCtaButton";
import { PermissionStepTitle } from "../guide/PermissionStepTitle";
import { GradientBackground } from "./GradientBackground";

const useTranslationTargetLanguage = () =>
  useUserInfoState((user) => user.translation_settings?.target_languages?.[0]);

/** Onboarding step in which the user chooses the target language for the translation exercise. */
export function SetTranslateLanguageStep({ onFinish }: { onFinish(): void }) {
  const { t } = useTranslation();
  const { contentContainerClass } = useOnboardingContext();
  const targetLanguage = useTranslationTargetLanguage();
  return (
    <View className="flex-1">
      <GradientBackground />
      <PermissionStepTitle
        title={t("onboarding__set_translate_language__title")}
        description={t("onboarding__set_translate_language__description")}
      />
      <View
        className={mergeClasses("flex-1 items-center justify-center px-6", contentContainerClass)}
      >
        <SelectTranslateLanguage />
      </View>
      <PermissionStepCtaButton
        ctaButtonText={t("onboarding__set_translate_language__button")}
        disabled={!targetLanguage}
        onCtaButtonPress={onFinish}
      />
    </View>
  );
}

export function SelectTranslateLanguage() {
  const { t } = useTranslation();
  const targetLanguage = useTranslationTargetLanguage();
  return (
    <View className="w-full gap-3 rounded-[28px] border border-outline-main bg-background-50 p-4">
      <AppIconSet.LanguageIcon size={24} className="text-accent-main" />
      <Text className="text-md text-typography-secondary leading-xl">
        {t("onboarding__set_translate_language__select_description")}
      </Text>
      <SectionCardItem
        className="px-0 pb-0"
        title={t("translation_language__title")}
        titleProps={{ numberOfLines: 3 }}
        contentClassName={targetLanguage && "min-w-[48%]"}
        extraIcon={!targetLanguage && <AttentionBadge />}
        extraClassName={targetLanguage && "text-typography-secondary"}
        extra={t(
          targetLanguage
            ? `language__language_name__${getTranslationLanguage(targetLanguage).tag}`
            : "common__select",
        )}
        chevron={AppIconSet.ChevronRightIcon}
        activeOpacity={0.6}
        onPress={() => navigateTo({ name: "TranslationLanguage" })}
      />
    </View>
  );
}

function AttentionBadge() {
  return (
    <View className="h-[26px] w-[26px] items-center justify-center rounded-full bg-accent-soft">
      <View className="h-[10px] w-[10px] rounded-full bg-accent-main" />
    </View>
  );
}
