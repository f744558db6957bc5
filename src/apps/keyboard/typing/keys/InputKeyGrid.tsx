import { StyleSheet, View } from "react-native";
import { useInputMethodInfoState, useInputMethodInfoStore } from "../inputMethodInfo";
import { INPUT_KEY_GRID_TOP } from "./buildCells";
import { KeyCell } from "./KeyCell";

/** All keys of the view that shows. */
export function InputKeyGrid() {
  const info = useInputMethodInfoStore();
  const cells = useInputMethodInfoState((state) => state.getCells());
  const isCursorMoving = useInputMethodInfoState((state) => state.isCursorMoving);
  return (
    <View
      pointerEvents="none"
      style={styles.grid}
      onLayout={({ nativeEvent: { layout } }) => {
        const { width, height } = layout;
        info.setState({ size: { width, height } });
      }}
    >
      {cells.map((cell) => (
        <KeyCell key={cell.cellKey} cell={cell} isBare={isCursorMoving} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ grid: { flex: 1, marginTop: INPUT_KEY_GRID_TOP } });
