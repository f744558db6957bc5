import { ScrollView, StyleSheet } from "react-native";
import { useTrackedTranscriptState } from "../../../../keyboard-engine/transcript/trackedTranscriptState";
import { useDictation } from "../../../../services/voice/dictation";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";

/** Displays the text to rewrite, highlighted like a selection. */
export function RewriteTextPreview() {
  const lastInsertedText = useTrackedTranscriptState(
    ({ contextStack, currentIndex }) => contextStack[currentIndex]?.insertedText,
  );
  const text = useDictation(({ field }) => field?.selectedText) ?? lastInsertedText;
  const colors = useKeyboardColors();
  return (
    <ScrollView
      bounces={false}
      overScrollMode="never"
      style={[styles.box, { borderColor: colors.border }]}
      contentContainerStyle={styles.content}
    >
      <Text style={[styles.text, { color: colors.text }]}>
        <Text style={{ backgroundColor: colors.selection }}>{text}</Text>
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
  // The alignment depends on the direction of the text itself, not on the interface language.
  text: { fontSize: 16, lineHeight: 20, textAlign: "auto" },
});
