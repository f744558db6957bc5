import { useNavigation } from "@react-navigation/native";
import { useEffect } from "react";
import { View } from "react-native";
import { AppIconSet } from "../../../ui/icons/AppIconSet";

/** The first page: the logo, until it is clear where to go. */
export function InitPage() {
  const navigation = useNavigation();
  useEffect(() => navigation.navigate("Main"), [navigation]);
  return (
    <View className="flex-1 items-center justify-center bg-background-main">
      <AppIconSet.TalvoranLogoTitleIcon width={219} height={48} className="text-primary-main" />
    </View>
  );
}
