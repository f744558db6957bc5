import { useEffect, useMemo, useState } from "react";
import { FlatList, StyleSheet, View } from "react-native";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { inputMethodEngineService } from "../../../../keyboard-engine/composition/inputMethodEngineService";
import {
  type InputMethodCandidate,
  useInputMethodEngineState,
} from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { Text } from "../../../../ui/controls/Text";
import { useKeyboardColors } from "../../keyboardColors";
import { KeyboardPressable } from "../../shell/KeyboardPressable";
import { enqueueTyping } from "../enqueueTyping";
import { useInputMethodInfoStore } from "../inputMethodInfo";
import { INPUT_KEY_GRID_TOP } from "../keys/buildKeyCells";
import { TouchTargetList } from "../touches/TouchTargetList";
import { useTouchTarget } from "../touches/useTouchTarget";
import {
  arrangeCandidatesInRows,
  CELL_PADDING,
  FONT_SIZE,
  MIN_CELL_WIDTH,
} from "./arrangeCandidatesInRows";
import { CandidateSourceIndicator } from "./CandidateSourceIndicator";

const ROW_HEIGHT = 52;
/**
 * Total space to the left and right of each row. Most of it is on the right, below the button that
 * closes the panel.
 */
const HORIZONTAL_INSET = 42;
/** Aligns the first candidate in the panel with the first one in the toolbar. */
const LEFT_INSET = 6;
/**
 * When the panel opens, it loads candidates until its visible area is full, but at most two pages.
 */
const MIN_INITIAL_CANDIDATES = 32;
const MAX_INITIAL_PAGES = 2;

/** Scrollable list of all candidates. It replaces the keys while it is open. */
export function CandidatePanel() {
  const infoStore = useInputMethodInfoStore();
  const candidates = useInputMethodEngineState((state) => state.candidates);
  const input = useInputMethodEngineState((state) => state.input);
  const [width, setWidth] = useState(0);
  const rows = useMemo(
    () => (width === 0 ? [] : arrangeCandidatesInRows(candidates, width - HORIZONTAL_INSET)),
    [candidates, width],
  );
  const isEmpty = candidates.length === 0;
  useEffect(() => {
    if (isEmpty) infoStore.setState({ isCandidatePanelOpen: false });
  }, [infoStore, isEmpty]);
  useEffect(loadInitialCandidates, []);
  const selectCandidate = (candidate: InputMethodCandidate) => {
    enqueueTyping(() => inputMethodEngineService.selectCandidate(candidate, input));
    infoStore.setState({ isCandidatePanelOpen: false });
  };
  return (
    <TouchTargetList
      testID="candidate-panel"
      style={styles.panel}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
    >
      <FlatList
        data={rows}
        keyboardShouldPersistTaps="always"
        keyExtractor={(_, index) => String(index)}
        getItemLayout={(_, index) => ({ length: ROW_HEIGHT, offset: index * ROW_HEIGHT, index })}
        initialNumToRender={4}
        maxToRenderPerBatch={4}
        windowSize={6}
        onEndReachedThreshold={0.4}
        onEndReached={() => fireAndForget(inputMethodEngineService.getNextCandidates())}
        renderItem={({ item, index }) => (
          <View style={styles.row}>
            {item.map((candidate, cellIndex) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the text isn't unique, because two candidates may have the same one
              <CandidateCell key={cellIndex} candidate={candidate} onSelect={selectCandidate} />
            ))}
            {index === rows.length - 1 && (
              <EmptyCells count={(rows[index - 1]?.length ?? 0) - item.length} />
            )}
          </View>
        )}
      />
    </TouchTargetList>
  );
}

/** Loads candidates until they fill the panel. Returns a function that stops this. */
function loadInitialCandidates(): () => void {
  let isOpen = true;
  const loadPages = async () => {
    for (let page = 0; page < MAX_INITIAL_PAGES && isOpen; page++) {
      if (useInputMethodEngineState.getState().candidates.length >= MIN_INITIAL_CANDIDATES) return;
      if (!(await inputMethodEngineService.getNextCandidates())) return;
    }
  };
  fireAndForget(loadPages());
  return () => {
    isOpen = false;
  };
}

interface CandidateCellProps {
  candidate: InputMethodCandidate;
  onSelect(candidate: InputMethodCandidate): void;
}

function CandidateCell({ candidate, onSelect }: CandidateCellProps) {
  const colors = useKeyboardColors();
  const targetProps = useTouchTarget(() => onSelect(candidate), { mayDisappear: true });
  return (
    <KeyboardPressable
      role="button"
      {...targetProps}
      style={({ pressed }) => [styles.cell, pressed && styles.pressed]}
    >
      <Text numberOfLines={1} ellipsizeMode="head" style={[styles.text, { color: colors.text }]}>
        {candidate.text}
      </Text>
      {candidate.source === "server" && <CandidateSourceIndicator candidate={candidate} />}
    </KeyboardPressable>
  );
}

/**
 * Fills the last row with empty cells, so that its candidates have the same spacing as in the other
 * rows.
 */
const EmptyCells = ({ count }: { count: number }) =>
  Array.from({ length: Math.max(0, count) }, (_, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: all empty cells are identical
    <View key={index} style={styles.cell} />
  ));

const styles = StyleSheet.create({
  panel: { flex: 1, marginTop: INPUT_KEY_GRID_TOP },
  row: {
    height: ROW_HEIGHT,
    marginLeft: LEFT_INSET,
    marginRight: HORIZONTAL_INSET - LEFT_INSET,
    flexDirection: "row",
    justifyContent: "space-between",
  },
  cell: {
    minWidth: MIN_CELL_WIDTH,
    maxWidth: "100%",
    height: ROW_HEIGHT,
    paddingHorizontal: CELL_PADDING,
    alignItems: "center",
    justifyContent: "center",
  },
  pressed: { opacity: 0.5 },
  text: { fontSize: FONT_SIZE, lineHeight: 22 },
});
