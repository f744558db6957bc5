import { useNavigation } from "@react-navigation/native";
import { ScrollView } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import { useUserInfoState } from "../../../../services/account/userInfoState";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageContent } from "../../../../ui/page/PageContent";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";

export function AccountSettingsPage() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const email = useUserInfoState(({ auth }) => auth?.email);
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader
        leftNode={<PageHeaderBackButton />}
        mainNode={<PageHeaderTitle>{t("account_settings__title")}</PageHeaderTitle>}
      />
      <PageContent as={ScrollView} contentContainerClassName="gap-4 pt-2">
        <SectionCard items={[{ title: t("account_settings__email__title"), extra: email }]} />
        <SectionCard
          items={[
            {
              title: t("account_settings__sign_out"),
              titleClassName: "text-center",
              onPress: () => navigation.navigate("Logout"),
            },
          ]}
        />
      </PageContent>
    </PageContainer>
  );
}
