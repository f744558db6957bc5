import { View } from "react-native";
import { AppIconSet } from "../../../ui/icons/AppIconSet";
import { useFirstRoute } from "./firstRoute/useFirstRoute";

/** The first page: the logo, until it is clear where to go. */
export function InitPage() {
  useFirstRoute();
  return (
    <View className="flex-1 items-center justify-center bg-background-main">
      <AppIconSet.TalvoranLogoTitleIcon width={219} height={48} className="text-primary-main" />
    </View>
  );
}
