import { useEffect, useState } from "react";
import { ScrollView } from "react-native";
import { IS_IOS } from "../../../../foundation/platformConstants";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { userUsageActions } from "../../../../services/account/usage/userUsageState";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageContent } from "../../../../ui/page/PageContent";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderLogoTitle } from "../../../../ui/page/PageHeaderLogoTitle";
import { AudioStatusSwitch } from "./AudioStatusSwitch";
import { DesktopAppBanner } from "./DesktopAppBanner";
import { ReleaseNotesModal } from "./ReleaseNotesModal";
import { UsageStatusCard } from "./UsageStatusCard";

/**
 * Home page with the user's usage statistics. If `isCovered` is true, another view covers the page,
 * and the release notes don't open.
 */
export function Dashboard({ isCovered }: { isCovered: boolean }) {
  const isUsageLoaded = useIsUsageLoaded();
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader leftNode={<PageHeaderLogoTitle />} rightNode={IS_IOS && <AudioStatusSwitch />} />
      <PageContent
        as={ScrollView}
        bounces={false}
        showsVerticalScrollIndicator={false}
        contentContainerClassName="gap-6 pt-2 pb-6"
      >
        {isUsageLoaded && <UsageStatusCard />}
        {isUsageLoaded && <DesktopAppBanner />}
      </PageContent>
      <ReleaseNotesModal isCovered={isCovered} />
    </PageContainer>
  );
}

/**
 * Returns true once the stored usage has been loaded, or loading it has failed. The usage card must
 * not be rendered earlier, because its numbers would then count up from zero at every launch.
 */
function useIsUsageLoaded(): boolean {
  const [isUsageLoaded, setUsageLoaded] = useState(false);
  useEffect(() => {
    fireAndForget(userUsageActions.getUserUsage().finally(() => setUsageLoaded(true)));
  }, []);
  return isUsageLoaded;
}
