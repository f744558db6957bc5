import { View } from "react-native";

export function MenuSeparator() {
  return <View className="h-px w-full bg-background-200" />;
}
