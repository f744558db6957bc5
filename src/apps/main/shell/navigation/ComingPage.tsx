import { useRoute } from "@react-navigation/native";
import { PageContainer } from "../../../../ui/page/PageContainer";
import { PageHeader } from "../../../../ui/page/PageHeader";
import { PageHeaderBackButton } from "../../../../ui/page/PageHeaderBackButton";
import { PageHeaderTitle } from "../../../../ui/page/PageHeaderTitle";

/** Stands for a page that is still to come, so that the way to it can be walked. */
export function ComingPage() {
  return (
    <PageContainer className="bg-background-main">
      <PageHeader
        leftNode={<PageHeaderBackButton />}
        mainNode={<PageHeaderTitle>{useRoute().name}</PageHeaderTitle>}
      />
    </PageContainer>
  );
}
