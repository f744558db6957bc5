import { StyleSheet, View } from "react-native";
import { useAccessibilityState } from "../../../../foundation/state/accessibilityState";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { useBoxOnlyPointerEvents } from "../../shell/useBoxOnlyPointerEvents";
import { useInputMethodInfoState, useInputMethodInfoStore } from "../inputMethodInfo";
import { INPUT_KEY_GRID_TOP, type InputKeyCell } from "./buildKeyCells";
import { KeyCell } from "./KeyCell";

interface Props {
  /**
   * `onTap` and `onSelectVariant` handle presses by accessibility services, which send no touch
   * events.
   */
  onTap(cell: InputKeyCell): void;
  onSelectVariant(variant: KeyDefinition): void;
}

/**
 * Returns the React key of a cell. The keys that switch between letters and digits share a React
 * key, and therefore a native view. This keeps the screen reader's focus on the switch key when the
 * view changes.
 */
const getReactKey = ({ cellKey, key, layout }: InputKeyCell) =>
  key.type === "switchView" ? `${layout.x} ${layout.y}` : cellKey;

/** Displays all keys of the current view, such as the letters or the digits. */
export function InputKeyGrid({ onTap, onSelectVariant }: Props) {
  const { setGridSize } = useInputMethodInfoStore().getState();
  const cells = useInputMethodInfoState((state) => state.getCells());
  const isCursorMoving = useInputMethodInfoState((state) => state.isCursorMoving);
  const isAccessibilityServiceOn = useAccessibilityState((state) => state.isAccessibilityServiceOn);
  return (
    <View
      // `KeyTouchDispatcher` finds the touched key by its position, so the keys themselves receive
      // no touches.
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
