import { useNavigation } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { View } from "react-native";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { i18n, useTranslation } from "../../../../i18n/i18n";
import {
  getStorageInterfaceLanguageTags,
  SYSTEM_LANGUAGE_TAG,
} from "../../../../i18n/interfaceLanguageChoice";
import { getInterfaceLanguage } from "../../../../i18n/interfaceLanguages";
import { getTranslationLanguage } from "../../../../i18n/translationLanguages";
import { useUserInfoState } from "../../../../services/account/userInfoState";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import { Text } from "../../../../ui/controls/Text";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { sectionHeaderProps } from "./sectionHeaderProps";

/**
 * Settings for the interface language, the target language of translations, and the regional
 * spelling of dictations.
 */
export function LanguageSectionCard() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const interfaceLanguageTag = useInterfaceLanguageTag();
  const targetCode = useUserInfoState((user) => user.translation_settings?.target_languages?.[0]);
  const rows = [
    {
      name: "interface_language",
      description: "interface_description",
      page: "InterfaceLanguage",
      extra: interfaceLanguageTag
        ? getInterfaceLanguage(interfaceLanguageTag).label
        : t("common__select"),
    },
    {
      name: "translation_target",
      description: "translation_target_description",
      page: "TranslationLanguage",
      extra: targetCode
        ? t(`language__language_name__${getTranslationLanguage(targetCode).tag}`)
        : t("common__select"),
    },
    {
      name: "variants",
      description: "variants_description",
      page: "OutputLanguage",
      extra: undefined,
    },
  ] as const;
  return (
    <View className="gap-5">
      {rows.map(({ name, description, page, extra }, index) => (
        <View key={name} className="gap-2">
          <SectionCard
            {...(index === 0 && {
              ...sectionHeaderProps,
              icon: AppIconSet.LanguageIcon,
              title: t("settings__language__title"),
            })}
            items={[
              {
                title: t(`settings__language__${name}`),
                extra,
                chevron: AppIconSet.ChevronRightIcon,
                onPress: () => navigation.navigate(page),
              },
            ]}
          />
          <Text className="px-4 text-sm text-typography-tertiary">
            {t(`settings__language__${description}`)}
          </Text>
        </View>
      ))}
    </View>
  );
}

/**
 * Returns the tag of the selected interface language, or undefined if the apps use the system
 * language.
 */
function useInterfaceLanguageTag(): string | undefined {
  const [tag, setTag] = useState<string>();
  const { language } = i18n;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of the language also changes the stored tag
  useEffect(() => {
    fireAndForget(
      getStorageInterfaceLanguageTags().then(([firstTag]) =>
        setTag(firstTag === SYSTEM_LANGUAGE_TAG ? undefined : firstTag),
      ),
    );
  }, [language]);
  return tag;
}
