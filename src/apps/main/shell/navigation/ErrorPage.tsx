import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageContent } from "../../../../ui/page/PageContent";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";

/** In place of a page that cannot be drawn. Back and links lead on from here. */
export function ErrorPage() {
  const { t } = useTranslation();
  return (
    <PageContainer className="bg-background-main">
      <PageHeader leftNode={<PageHeaderBackButton />} />
      <PageContent className="items-center justify-center gap-2">
        <Text role="heading" className="font-semibold text-lg text-typography-primary">
          {t("messages__error__somethings_not_right")}
        </Text>
        <Text className="text-center text-md text-typography-secondary leading-xl">
          {t("messages__error__something_went_wrong")}
        </Text>
      </PageContent>
    </PageContainer>
  );
}
