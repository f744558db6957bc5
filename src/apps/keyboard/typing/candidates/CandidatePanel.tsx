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
import { INPUT_KEY_GRID_TOP } from "../keys/buildCells";
import { TouchTargetList } from "../touches/TouchTargetList";
import { useTouchTarget } from "../touches/useTouchTarget";
import { CELL_PADDING, CELL_WIDTH, FONT_SIZE, packRows } from "./packRows";
import { ServerMark } from "./ServerMark";

const ROW_HEIGHT = 52;
/** Beside the rows, most of it under the panel's toggle. */
const INSET = 42;
/** The first word stands under the strip's first one. */
const LEFT_INSET = 6;
/** So many fill the panel, and so many questions may bring them. */
const ENOUGH = 32;
const MOST_PAGES = 2;

/** All candidates, in place of the keys. */
export function CandidatePanel() {
  const info = useInputMethodInfoStore();
  const candidates = useInputMethodEngineState((state) => state.candidates);
  const input = useInputMethodEngineState((state) => state.input);
  const [width, setWidth] = useState(0);
  const rows = useMemo(
    () => (width === 0 ? [] : packRows(candidates, width - INSET)),
    [candidates, width],
  );
  const isEmpty = candidates.length === 0;
  useEffect(() => {
    if (isEmpty) info.setState({ isCandidatePanelOpen: false });
  }, [info, isEmpty]);
  useEffect(fillPanel, []);
  const choose = (candidate: InputMethodCandidate) => {
    enqueueTyping(() => inputMethodEngineService.selectCandidate(candidate, input));
    info.setState({ isCandidatePanelOpen: false });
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
            {item.map((candidate, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the same word may come twice
              <Cell key={place} candidate={candidate} onChoose={choose} />
            ))}
            {index === rows.length - 1 && (
              <Filling count={(rows[index - 1]?.length ?? 0) - item.length} />
            )}
          </View>
        )}
      />
    </TouchTargetList>
  );
}

/** Until the panel is full, or closes. */
function fillPanel(): () => void {
  let isOpen = true;
  const load = async () => {
    for (let page = 0; page < MOST_PAGES && isOpen; page++) {
      if (useInputMethodEngineState.getState().candidates.length >= ENOUGH) return;
      if (!(await inputMethodEngineService.getNextCandidates())) return;
    }
  };
  fireAndForget(load());
  return () => {
    isOpen = false;
  };
}

interface CellProps {
  candidate: InputMethodCandidate;
  onChoose(candidate: InputMethodCandidate): void;
}

function Cell({ candidate, onChoose }: CellProps) {
  const colors = useKeyboardColors();
  const offer = useTouchTarget(() => onChoose(candidate), { mayGo: true });
  return (
    <KeyboardPressable
      role="button"
      {...offer}
      style={({ pressed }) => [styles.cell, pressed && styles.pressed]}
    >
      <Text numberOfLines={1} ellipsizeMode="head" style={[styles.text, { color: colors.text }]}>
        {candidate.text}
      </Text>
      {candidate.source === "server" && <ServerMark candidate={candidate} />}
    </KeyboardPressable>
  );
}

/** The last row's cells stand as far apart as those above. */
const Filling = ({ count }: { count: number }) =>
  Array.from({ length: Math.max(0, count) }, (_, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: they are all the same
    <View key={place} style={styles.cell} />
  ));

const styles = StyleSheet.create({
  panel: { flex: 1, marginTop: INPUT_KEY_GRID_TOP },
  row: {
    height: ROW_HEIGHT,
    marginLeft: LEFT_INSET,
    marginRight: INSET - LEFT_INSET,
    flexDirection: "row",
    justifyContent: "space-between",
  },
  cell: {
    minWidth: CELL_WIDTH,
    maxWidth: "100%",
    height: ROW_HEIGHT,
    paddingHorizontal: CELL_PADDING,
    alignItems: "center",
    justifyContent: "center",
  },
  pressed: { opacity: 0.5 },
  text: { fontSize: FONT_SIZE, lineHeight: 22 },
});
