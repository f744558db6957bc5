import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { KEYBOARD_HEIGHT } from "../../foundation/screenConstants";
import { useKeyboardColors } from "./keyboardColors";
import { GestureCaptureView } from "./shell/GestureCaptureView";
import { useGestureInfoState } from "./shell/gestureInfo";
import { GlobalHeader } from "./shell/header/GlobalHeader";
import { KeyboardNoticeLayer } from "./shell/notices/KeyboardNoticeLayer";
import { KeyboardPages } from "./shell/pages/KeyboardPages";
import { AppInit } from "./startup/AppInit";

/** Root view of the visible keyboard. It unmounts whenever the keyboard hides. */
export function KeyboardRoot() {
  const { background } = useKeyboardColors();
  const { bottom } = useSafeAreaInsets();
  const areKeysDisabled = useGestureInfoState((state) => state.isDisabled);
  return (
    <GestureCaptureView style={[styles.keyboard, { backgroundColor: background }]}>
      <AppInit />
      <View style={[styles.content, { marginBottom: bottom + 12 }]}>
        {/* Hides the controls from accessibility services while a notice disables them. */}
        <View style={styles.content} aria-hidden={areKeysDisabled}>
          <GlobalHeader />
          <KeyboardPages />
        </View>
        <KeyboardNoticeLayer />
      </View>
    </GestureCaptureView>
  );
}

const styles = StyleSheet.create({
  keyboard: {
    height: KEYBOARD_HEIGHT,
    alignItems: "center",
    justifyContent: "center",
  },
  content: { flex: 1, width: "100%" },
});
