import { useTranslation } from "../../../../i18n/i18n";
import { Text } from "../../../../ui/controls/Text";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageContent } from "../../../../ui/page/PageContent";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageTitle } from "../../../../ui/page/PageTitle";

/** Fallback for a screen that fails to render. Back navigation and deep links still work. */
export function ErrorPage() {
  const { t } = useTranslation();
  return (
    <PageContainer className="bg-background-main">
      <PageHeader leftNode={<PageHeaderBackButton />} />
      <PageContent className="items-center justify-center gap-2">
        <PageTitle className="font-semibold text-lg text-typography-primary">
          {t("messages__error__somethings_not_right")}
        </PageTitle>
        <Text className="text-center text-md text-typography-secondary leading-xl">
          {t("messages__error__something_went_wrong")}
        </Text>
      </PageContent>
    </PageContainer>
  );
}
