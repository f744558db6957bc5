import { StyleSheet, View } from "react-native";
import { IS_TALVORAN_DEBUG } from "../../../../foundation/configConstants";
import { useAppDebugSettings } from "../../../../foundation/state/appDebugSettings";
import type { InputMethodCandidate } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { useKeyboardColors } from "../../keyboardColors";

/**
 * Coloured dot that marks candidates from the server, for debugging. Red if the engine also knows
 * the word, otherwise blue.
 */
export function CandidateSourceIndicator({ candidate }: { candidate: InputMethodCandidate }) {
  const isEnabled = useAppDebugSettings((state) => state.showCandidateSourceIndicator);
  const { info, error } = useKeyboardColors();
  if (!IS_TALVORAN_DEBUG && !isEnabled) return null;
  const backgroundColor = candidate.index === undefined ? info : error;
  return <View style={[styles.dot, { backgroundColor }]} />;
}

const styles = StyleSheet.create({
  dot: {
    position: "absolute",
    bottom: 4,
    alignSelf: "center",
    width: 4,
    height: 4,
    borderRadius: 2,
  },
});
