import { StyleSheet, View } from "react-native";
import { useAccessibilityState } from "../../../../foundation/state/accessibilityState";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { useBoxOnlyPointerEvents } from "../../shell/useBoxOnlyPointerEvents";
import { useInputMethodInfoState, useInputMethodInfoStore } from "../inputMethodInfo";
import { INPUT_KEY_GRID_TOP, type InputKeyCell } from "./buildCells";
import { KeyCell } from "./KeyCell";

interface Props {
  /** These two are for presses without a touch. */
  onTap(cell: InputKeyCell): void;
  onSelectVariant(variant: KeyDefinition): void;
}

/**
 * The key that has switched the view stays focused for a screen reader, so what takes its
 * place must be the key that leads back, not a letter.
 */
const getReactKey = ({ cellKey, key, layout }: InputKeyCell) =>
  key.type === "switchView" ? `${layout.x} ${layout.y}` : cellKey;

/** All keys of the view that shows. */
export function InputKeyGrid({ onTap, onSelectVariant }: Props) {
  const { setGridSize } = useInputMethodInfoStore().getState();
  const cells = useInputMethodInfoState((state) => state.getCells());
  const isCursorMoving = useInputMethodInfoState((state) => state.isCursorMoving);
  const isAccessibilityServiceOn = useAccessibilityState((state) => state.isAccessibilityServiceOn);
  return (
    <View
      // The keys are found by their places.
      pointerEvents={useBoxOnlyPointerEvents()}
      style={styles.grid}
      onLayout={({ nativeEvent }) => setGridSize(nativeEvent.layout)}
    >
      {cells.map((cell) => (
        <KeyCell
          key={getReactKey(cell)}
          cell={cell}
          isContentHidden={isCursorMoving}
          onTap={onTap}
          onSelectVariant={isAccessibilityServiceOn ? onSelectVariant : undefined}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ grid: { flex: 1, marginTop: INPUT_KEY_GRID_TOP } });
