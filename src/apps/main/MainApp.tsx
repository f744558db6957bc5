import { StyleSheet, Text, TextInput, View } from "react-native";
import { AppInit } from "./AppInit";

export function MainApp() {
  return (
    <View style={styles.page}>
      <AppInit />
      <Text style={styles.title}>Talvoran</Text>
      <Text style={styles.text}>Speak, and good text stands where you write.</Text>
      <TextInput style={styles.field} placeholder="Try the keyboard here" />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: "center", padding: 32, backgroundColor: "#ffffff" },
  title: { color: "#1d2230", fontSize: 34, fontWeight: "700", letterSpacing: -0.5 },
  text: { marginTop: 8, color: "#6b7182", fontSize: 17, lineHeight: 25 },
  field: {
    height: 52,
    marginTop: 28,
    marginBottom: 200,
    borderRadius: 14,
    backgroundColor: "#f1f2f6",
    color: "#1d2230",
    fontSize: 17,
    paddingHorizontal: 16,
  },
});
