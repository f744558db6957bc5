import { browserViewService } from "../../../../foundation/browserViewService";
import { TALVORAN_WWW_HOST } from "../../../../foundation/configConstants";
import { i18n, useTranslation } from "../../../../i18n/i18n";
import { interpolateElements } from "../../../../ui/controls/interpolateElements";
import { Text } from "../../../../ui/controls/Text";

export function TermsLine() {
  const { t } = useTranslation();
  const link = (text: string, path: string) => (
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
      {t(text)}
    </Text>
  );
  // Broken in the middle of a link, the sentence is made for two lines.
  const isInTwo = t("login__terms_link").includes("\n");
  return (
    <Text
      numberOfLines={isInTwo ? 2 : undefined}
      adjustsFontSizeToFit={isInTwo}
      className="mt-5 text-center text-sm text-typography-secondary leading-md"
    >
      {interpolateElements(t("login__terms"), {
        TERMS: link("login__terms_link", "terms"),
        PRIVACY: link("login__privacy_link", "privacy"),
      })}
    </Text>
  );
}
