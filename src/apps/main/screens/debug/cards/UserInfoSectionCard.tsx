import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { userInfoService } from "../../../../../services/account/userInfoService";
import { SectionCard } from "../../../../../ui/controls/section/SectionCard";
import { showCopyableText } from "../showTextSheet";

/** The account as it is stored here, without what signs it in. */
async function showUserInfo(): Promise<void> {
  const { auth: _, ...record } = (await userInfoService.getUserInfo()) ?? {};
  showCopyableText(JSON.stringify(record, null, 2));
}

export function UserInfoSectionCard() {
  return (
    <SectionCard
      items={[{ title: "Show user info", onPress: () => fireAndForget(showUserInfo()) }]}
    />
  );
}
