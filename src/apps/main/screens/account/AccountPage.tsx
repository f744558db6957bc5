import { useNavigation } from "@react-navigation/native";
import { useEffect, useState } from "react";
import { ScrollView } from "react-native";
import { browserViewService } from "../../../../foundation/browserViewService";
import { TALVORAN_WWW_HOST } from "../../../../foundation/configConstants";
import { appSettingsActions } from "../../../../foundation/settings/appSettingsState";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { i18n, useTranslation } from "../../../../i18n/i18n";
import { useUserInfoState } from "../../../../services/account/userInfoState";
import { SectionCard } from "../../../../ui/controls/section/SectionCard";
import { AppIconSet } from "../../../../ui/icons/AppIconSet";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageContent } from "../../../../ui/page/PageContent";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";
import { usePermissionInfoState } from "../../onboarding/permissions/permissionInfoState";
import { RELEASE_NOTES_URL } from "../../releaseNotes/releaseNotesService";
import { checkDebugAccess } from "../debug/checkDebugAccess";
import { NotificationCard } from "./NotificationCard";

const { ChevronIcon, ArrowIcon } = AppIconSet;

export function AccountPage() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const email = useUserInfoState(({ auth }) => auth?.email);
  const isNotificationEnabled = usePermissionInfoState((state) => state.notificationEnabled);
  const hasDebugAccess = useHasDebugAccess();
  useEffect(() => {
    fireAndForget(appSettingsActions.updateAppSettings({ hasShowNotificationDot: true }));
  }, []);
  const openWebPage = (url: string) =>
    browserViewService.show({ url: `${url}?language=${i18n.language}`, fromBottom: true });
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader
        leftNode={
          <PageHeaderTitle className="max-w-none font-bold text-2xl">
            {t("account__title")}
          </PageHeaderTitle>
        }
      />
      <PageContent as={ScrollView} contentContainerClassName="gap-4 pt-2 pb-6">
        {!isNotificationEnabled && <NotificationCard />}
        <SectionCard
          items={[
            {
              icon: AppIconSet.MailIcon,
              title: email,
              titleProps: { numberOfLines: 1, adjustsFontSizeToFit: true, minimumFontScale: 0.7 },
              chevron: ChevronIcon,
              onPress: () => navigation.navigate("AccountSettings"),
            },
          ]}
        />
        <SectionCard
          items={[
            {
              icon: AppIconSet.SettingsIcon,
              title: t("account__settings"),
              chevron: ChevronIcon,
              onPress: () => navigation.navigate("Settings"),
            },
            {
              icon: AppIconSet.AboutIcon,
              title: t("account__about"),
              chevron: ChevronIcon,
              onPress: () => navigation.navigate("About"),
            },
          ]}
        />
        <SectionCard
          items={[
            {
              icon: AppIconSet.HelpIcon,
              title: t("account__help_center"),
              chevron: ArrowIcon,
              onPress: () => openWebPage(`${TALVORAN_WWW_HOST}/help`),
            },
            {
              icon: AppIconSet.NotesIcon,
              title: t("account__release_notes"),
              chevron: ArrowIcon,
              onPress: () => openWebPage(RELEASE_NOTES_URL),
            },
          ]}
        />
        {hasDebugAccess && (
          <SectionCard items={[{ title: "Debug", onPress: () => navigation.navigate("Debug") }]} />
        )}
      </PageContent>
    </PageContainer>
  );
}

/**
 * Returns whether the user may open the Debug screen. Once granted, the access lasts until the
 * component unmounts.
 */
function useHasDebugAccess(): boolean {
  const [hasDebugAccess, setHasDebugAccess] = useState(false);
  const user = useUserInfoState();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the server may verify the account later
  useEffect(() => {
    fireAndForget(
      checkDebugAccess().then((hasAccess) =>
        setHasDebugAccess((previous) => previous || hasAccess),
      ),
    );
  }, [user]);
  return hasDebugAccess;
}
