import { View } from "react-native";
import { AppIconSet } from "../../../ui/icons/AppIconSet";

/**
 * Full-screen logo, shown while the app opens the next screen or switches back to the previous app.
 */
export function LaunchLogo() {
  return (
    <View className="flex-1 items-center justify-center bg-background-main">
      <AppIconSet.TalvoranLogoTitleIcon width={219} height={48} className="text-primary-main" />
    </View>
  );
}
