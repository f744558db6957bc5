import { ScrollView, StyleSheet } from "react-native";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";
import { Text } from "../../../../ui/controls/Text";
import { useTheme } from "../../../../ui/theme/useTheme";

/** The text that will change, marked as if it were selected. */
export function RewriteTextPreview() {
  const text = useTrackedTranscriptState(
    ({ pendingSnapshot, contextStack, currentIndex }) =>
      pendingSnapshot?.selectedText ?? contextStack[currentIndex]?.insertedText,
  );
  const colors = useTheme().isDarkMode ? dark : light;
  return (
    <ScrollView
      bounces={false}
      overScrollMode="never"
      style={[styles.box, colors.box]}
      contentContainerStyle={styles.content}
    >
      <Text style={[styles.text, colors.text]}>
        <Text style={colors.selection}>{text}</Text>
      </Text>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  box: {
    flex: 1,
    marginTop: 12,
    marginHorizontal: 12,
    borderTopWidth: 1,
    borderBottomWidth: 1,
  },
  content: { paddingHorizontal: 12, paddingVertical: 16 },
  text: { fontSize: 16, lineHeight: 20 },
});

const dark = StyleSheet.create({
  box: { borderColor: "rgba(119, 119, 119, 0.15)" },
  text: { color: "rgba(242, 241, 240, 1)" },
  selection: { backgroundColor: "rgba(52, 107, 255, 0.2)" },
});
const light = StyleSheet.create({
  box: { borderColor: "rgba(119, 119, 119, 0.07)" },
  text: { color: "rgba(17, 17, 17, 1)" },
  selection: { backgroundColor: "rgba(52, 107, 255, 0.1)" },
});
