import { StyleSheet, View } from "react-native";
import { useInputMethodInfoState, useInputMethodInfoStore } from "../inputMethodInfo";
import { INPUT_KEY_GRID_TOP, type InputKeyCell } from "./buildCells";
import { KeyCell } from "./KeyCell";

/** All keys of the view that shows. */
export function InputKeyGrid({ tap }: { tap(cell: InputKeyCell): void }) {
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
        <KeyCell key={cell.cellKey} cell={cell} isBare={isCursorMoving} tap={tap} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ grid: { flex: 1, marginTop: INPUT_KEY_GRID_TOP } });
