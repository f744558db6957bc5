import { StyleSheet, View } from "react-native";
import { GLOBAL_HEADER_HEIGHT, GLOBAL_HEADER_TOP } from "../../shell/header/headerLayout";
import { RewriteSpeakButton } from "./RewriteSpeakButton";
import { RewriteTextPreview } from "./RewriteTextPreview";

/** Displays the text to rewrite while the user speaks the instruction. */
export function RewritePanel() {
  return (
    <View pointerEvents="box-none" style={styles.panel}>
      <RewriteTextPreview />
      <RewriteSpeakButton />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { flex: 1, paddingTop: GLOBAL_HEADER_TOP + GLOBAL_HEADER_HEIGHT },
});
