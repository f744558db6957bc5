import { ScrollView } from "react-native";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { useTranslation } from "../../../../i18n/i18n";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageContent } from "../../../../ui/page/PageContent";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";
import { AudioSectionCard } from "./AudioSectionCard";
import { KeyboardSectionCard } from "./KeyboardSectionCard";
import { LanguageSectionCard } from "./LanguageSectionCard";

export function SettingsPage() {
  const { t } = useTranslation();
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader
        leftNode={<PageHeaderBackButton />}
        mainNode={<PageHeaderTitle>{t("settings__title")}</PageHeaderTitle>}
      />
      <PageContent as={ScrollView} contentContainerClassName="gap-8 pt-2 pb-12">
        <KeyboardSectionCard />
        <LanguageSectionCard />
        {IS_IOS && <AudioSectionCard />}
      </PageContent>
    </PageContainer>
  );
}
