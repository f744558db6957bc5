import { ScrollView } from "react-native";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageContent } from "../../../../ui/page/PageContent";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";
import { AdjustSectionCard } from "./cards/AdjustSectionCard";
import { APIHostSectionCard } from "./cards/APIHostSectionCard";
import { AudioFileSectionCard } from "./cards/AudioFileSectionCard";
import { DatabaseSectionCard } from "./cards/DatabaseSectionCard";
import { DebugKeyboardSectionCard } from "./cards/DebugKeyboardSectionCard";
import { DeviceInfoSectionCard } from "./cards/DeviceInfoSectionCard";
import { LogFileSectionCard } from "./cards/LogFileSectionCard";
import { OnboardingSectionCard } from "./cards/OnboardingSectionCard";
import { PageJumpSectionCard } from "./cards/PageJumpSectionCard";
import { UserInfoSectionCard } from "./cards/UserInfoSectionCard";
import { WebSocketSectionCard } from "./cards/WebSocketSectionCard";
import { MicrophoneTestSectionCard } from "./microphoneTest/MicrophoneTestSectionCard";
import { NotificationSectionCard } from "./notification/NotificationSectionCard";

/** Screen with debugging tools for staff, debug builds and test servers. It isn't translated. */
export function DebugPage() {
  return (
    <PageContainer disableBottomEdge className="bg-background-main">
      <PageHeader
        leftNode={<PageHeaderBackButton />}
        mainNode={<PageHeaderTitle>Debug</PageHeaderTitle>}
      />
      <PageContent as={ScrollView} contentContainerClassName="gap-8 pt-2 pb-12">
        <OnboardingSectionCard />
        <DeviceInfoSectionCard />
        <AdjustSectionCard />
        <LogFileSectionCard />
        <AudioFileSectionCard />
        <MicrophoneTestSectionCard />
        <DatabaseSectionCard />
        <APIHostSectionCard />
        <WebSocketSectionCard />
        <NotificationSectionCard />
        <DebugKeyboardSectionCard />
        <UserInfoSectionCard />
        <PageJumpSectionCard />
      </PageContent>
    </PageContainer>
  );
}
