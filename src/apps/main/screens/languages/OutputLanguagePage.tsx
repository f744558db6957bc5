import { useEffect } from "react";
import { ScrollView, useWindowDimensions } from "react-native";
import { isSmallLayoutWidth } from "../../../../foundation/platformConstants";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { useTranslation } from "../../../../i18n/i18n";
import {
  EN_LANGUAGE_OPTIONS,
  ES_LANGUAGE_OPTIONS,
  FR_LANGUAGE_OPTIONS,
  PT_LANGUAGE_OPTIONS,
  ZH_LANGUAGE_OPTIONS,
} from "../../../../i18n/outputLanguageVariants";
import {
  userSettingsActions,
  useUserSettingsState,
} from "../../../../services/account/userSettingsState";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import type { SectionCardItemProps } from "../../../../ui/controls/section/SectionCardItem";
import { Text } from "../../../../ui/controls/Text";
import { Touchable } from "../../../../ui/controls/Touchable";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { GlobalActionSheet } from "../../../../ui/overlays/GlobalActionSheet";
import { runWithErrorToast } from "../../../../ui/overlays/runWithErrorToast";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageContent } from "../../../../ui/page/PageContent";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";

const LANGUAGES_WITH_VARIANTS = [
  { key: "en", name: "english", options: EN_LANGUAGE_OPTIONS },
  { key: "zh", name: "chinese", options: ZH_LANGUAGE_OPTIONS },
  { key: "es", name: "spanish", options: ES_LANGUAGE_OPTIONS },
  { key: "fr", name: "french", options: FR_LANGUAGE_OPTIONS },
  { key: "pt", name: "portuguese", options: PT_LANGUAGE_OPTIONS },
];

/**
 * Screen on which the user chooses the regional spelling of dictations, for example British or
 * American English.
 */
export function OutputLanguagePage() {
  const { t } = useTranslation();
  const selectedVariants = useUserSettingsState(({ outputLanguages }) => outputLanguages);
  useEffect(() => fireAndForget(userSettingsActions.refreshUserSettings()), []);
  const isSmallScreen = isSmallLayoutWidth(useWindowDimensions().width);
  const getVariantName = (code?: string) => t(`language__language_name__${code}`);

  const languageItems = LANGUAGES_WITH_VARIANTS.map(({ key, name, options }) => {
    const codes = options.map(({ code }) => code);
    const value = codes.find((code) => code === selectedVariants?.[key]) ?? codes[0];
    const selectVariant = (code: string) =>
      runWithErrorToast(userSettingsActions.chooseVariant(key, code));
    return {
      title: t(`output_language__${name}_title`),
      ...placeVariant(getVariantName(value), isSmallScreen),
      chevron: AppIconSet.ChevronRightIcon,
      onPress: () =>
        GlobalActionSheet.showOptions(
          {
            options: codes.map((code) => ({
              text: getVariantName(code),
              checked: code === value,
              onPress: () => selectVariant(code),
            })),
          },
          { indicatorClassName: "h-5" },
        ),
    };
  });
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader
        leftNode={<PageHeaderBackButton />}
        mainNode={<PageHeaderTitle>{t("output_language__title")}</PageHeaderTitle>}
      />
      <PageContent as={ScrollView} contentContainerClassName="gap-3 pt-2 pb-12">
        <SectionCard items={languageItems} />
        <Text className="px-4 text-sm text-typography-tertiary">
          {t("output_language__description")}
        </Text>
        <LanguageTips />
      </PageContent>
    </PageContainer>
  );
}

/**
 * Displays the selected variant next to the name of the language. On small screens, displays it
 * below the name, because the longest variants wouldn't fit next to the name.
 */
function placeVariant(name: string, isSmallScreen: boolean): Partial<SectionCardItemProps> {
  if (isSmallScreen) return { description: name };
  return {
    contentClassName: "shrink-0 grow-0",
    extra: (
      <Text
        numberOfLines={3}
        adjustsFontSizeToFit
        className="text-right text-md text-typography-secondary"
      >
        {name}
      </Text>
    ),
    extraClassName: "flex-1",
  };
}

function LanguageTips() {
  const { t } = useTranslation();
  const title = t("output_language__language_tips__title");
  const description = t("output_language__language_tips__description");
  return (
    <Touchable
      activeOpacity={0.6}
      hitSlop={16}
      className="self-start px-4"
      onPress={() => GlobalActionSheet.showTitle({ title, description })}
    >
      <Text
        className="text-sm text-typography-secondary underline"
        style={{ textDecorationStyle: "dashed" }}
      >
        {title}
      </Text>
    </Touchable>
  );
}
