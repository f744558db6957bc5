import { fireAndForget } from "../../../../../foundation/tasks/fireAndForget";
import { userInfoService } from "../../../../../services/account/userInfoService";
import { SectionCard } from "../../../../../ui/controls/section/SectionCard";
import { showCopyableText } from "../showTextSheet";

/** Displays the stored user record without the credentials. */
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
