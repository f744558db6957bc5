import { View } from "react-native";
import { AppIconSet } from "../icons/AppIconSet";

export function PageHeaderLogoTitle() {
  return (
    <View className="h-full pt-1.5">
      <AppIconSet.TalvoranLogoTitleIcon width={164} height={36} className="text-typography-main" />
    </View>
  );
}
