import { StyleSheet, View } from "react-native";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { useKeyboardColors } from "../../keyboardColors";
import { GLOBAL_HEADER_HEIGHT, GLOBAL_HEADER_TOP } from "../../shell/header/headerLayout";
import { useInputMethodInfoState } from "../inputMethodInfo";
import { CandidatePanelToggle } from "./CandidatePanelToggle";
import { TextCarousel } from "./TextCarousel";
import { useCandidateAnnouncement } from "./useCandidateAnnouncement";

/**
 * Toolbar with the composing text and the candidates. It replaces the header while the user types.
 */
export function InputMethodToolbar() {
  const { divider } = useKeyboardColors();
  const { behaviors } = useInputMethodInfoState((state) => state.method);
  const candidates = useInputMethodEngineState((state) => state.candidates);
  const input = useInputMethodEngineState((state) => state.input);
  // The screen reader announces the candidates only if the space bar selects the first one. On
  // other keyboards, the candidates are just suggestions, and the space bar commits the typed
  // letters unchanged.
  useCandidateAnnouncement(behaviors.spaceSelectsFirstCandidate ? candidates : []);
  const preedit = useInputMethodEngineState(({ isComposing, composition }) =>
    isComposing ? composition.preedit : "",
  );
  const hasCandidates = Boolean(behaviors.showCandidateInToolbar) && candidates.length > 0;
  const isAdaptiveLayout = Boolean(behaviors.compositionCandidateAdaptiveLayout);
  const shouldShowComposition =
    behaviors.showCompositionInToolbar || (isAdaptiveLayout && candidates.length === 0);
  const composition = shouldShowComposition ? preedit : "";
  if (!hasCandidates && !composition) return null;
  return (
    <View pointerEvents="box-none" style={styles.row}>
      <TextCarousel
        composition={isAdaptiveLayout || !composition ? composition : `"${composition}"`}
        candidates={candidates}
        input={input}
        isCompact={behaviors.textCarouselVariant === "compact"}
        spaceSelectsFirstCandidate={behaviors.spaceSelectsFirstCandidate}
      />
      {hasCandidates && (
        <>
          <View style={[styles.divider, { backgroundColor: divider }]} />
          <CandidatePanelToggle />
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    position: "absolute",
    top: GLOBAL_HEADER_TOP,
    left: 0,
    right: 0,
    height: GLOBAL_HEADER_HEIGHT,
    flexDirection: "row",
    alignItems: "center",
  },
  divider: { width: StyleSheet.hairlineWidth, height: 24 },
});
