import { StyleSheet, useColorScheme, View } from "react-native";
import { LetterKey } from "./LetterKey";

export function KeyboardApp() {
  const dark = useColorScheme() === "dark";
  return (
    <View style={[styles.keyboard, dark && styles.dark]}>
      <LetterKey letter="t" dark={dark} />
    </View>
  );
}

const styles = StyleSheet.create({
  keyboard: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: "rgb(241, 241, 241)",
  },
  dark: { backgroundColor: "rgb(50, 50, 50)" },
});
