import { StyleSheet, View } from "react-native";
import { useInputMethodInfoState, useInputMethodInfoStore } from "../inputMethodInfo";
import { INPUT_KEY_GRID_TOP } from "./buildCells";
import { KeyCell } from "./KeyCell";

/** All keys of the view that shows. */
export function InputKeyGrid() {
  const { layOut } = useInputMethodInfoStore().getState();
  const cells = useInputMethodInfoState((state) => state.getCells());
  const isCursorMoving = useInputMethodInfoState((state) => state.isCursorMoving);
  return (
    <View
      // The keys are found by their places.
      pointerEvents="box-only"
      style={styles.grid}
      onLayout={({ nativeEvent }) => layOut(nativeEvent.layout)}
    >
      {cells.map((cell) => (
        <KeyCell key={cell.cellKey} cell={cell} isBare={isCursorMoving} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ grid: { flex: 1, marginTop: INPUT_KEY_GRID_TOP } });
