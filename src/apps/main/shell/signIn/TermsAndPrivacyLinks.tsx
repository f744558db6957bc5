import { browserViewService } from "../../../../foundation/browserViewService";
import { TALVORAN_WWW_HOST } from "../../../../foundation/configConstants";
import { i18n, useTranslation } from "../../../../i18n/i18n";
import { interpolateElements } from "../../../../ui/controls/interpolateElements";
import { Text } from "../../../../ui/controls/Text";

export function TermsAndPrivacyLinks() {
  const { t } = useTranslation();
  const renderLink = (textKey: string, path: string) => (
    <Text
      role="link"
      className="underline"
      suppressHighlighting
      onPress={() =>
        browserViewService.show({
          url: `${TALVORAN_WWW_HOST}/${path}?language=${i18n.language}`,
          fromBottom: true,
        })
      }
    >
      {t(textKey)}
    </Text>
  );
  // If the translated link text contains a line break, the whole text has to fit on two lines.
  const hasTwoLines = t("login__terms_link").includes("\n");
  return (
    <Text
      numberOfLines={hasTwoLines ? 2 : undefined}
      adjustsFontSizeToFit={hasTwoLines}
      className="mt-5 text-center text-sm text-typography-secondary leading-md"
    >
      {interpolateElements(t("login__terms"), {
        TERMS: renderLink("login__terms_link", "terms"),
        PRIVACY: renderLink("login__privacy_link", "privacy"),
      })}
    </Text>
  );
}
