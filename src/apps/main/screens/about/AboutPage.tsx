import { ScrollView } from "react-native";
import { browserViewService } from "../../../../foundation/browserViewService";
import { TALVORAN_WWW_HOST } from "../../../../foundation/configConstants";
import { DeviceInfoModule } from "../../../../foundation/native/DeviceInfoModule";
import { i18n, useTranslation } from "../../../../i18n/i18n";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageContent } from "../../../../ui/page/PageContent";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";

const { appVersion, buildNumber } = DeviceInfoModule.getConstants();

export function AboutPage() {
  const { t } = useTranslation();
  const createWebPageItem = (titleKey: string, path: string) => ({
    title: t(titleKey),
    chevron: AppIconSet.ArrowIcon,
    onPress: () =>
      browserViewService.show({
        url: `${TALVORAN_WWW_HOST}/${path}?language=${i18n.language}`,
        fromBottom: true,
      }),
  });
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader
        leftNode={<PageHeaderBackButton />}
        mainNode={<PageHeaderTitle>{t("about__title")}</PageHeaderTitle>}
      />
      <PageContent as={ScrollView} contentContainerClassName="pt-2">
        <SectionCard
          items={[
            createWebPageItem("about__privacy_policy", "privacy"),
            createWebPageItem("about__terms_of_service", "terms"),
            createWebPageItem("about__open_source_licenses", "open-source-licenses"),
            { title: t("about__version"), extra: `v${appVersion}(${buildNumber})` },
          ]}
        />
      </PageContent>
    </PageContainer>
  );
}
