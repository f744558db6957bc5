import { View } from "react-native";

/** What the main app shows in a transparent window over other apps. */
export function FloatingApp() {
  return <View />;
}
