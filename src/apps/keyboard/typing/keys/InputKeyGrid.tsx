import { StyleSheet, View } from "react-native";
import { useAccessibilityState } from "../../../../foundation/state/accessibilityState";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { usePointerEvents } from "../../shell/usePointerEvents";
import { useInputMethodInfoState, useInputMethodInfoStore } from "../inputMethodInfo";
import { INPUT_KEY_GRID_TOP, type InputKeyCell } from "./buildCells";
import { KeyCell } from "./KeyCell";

interface Props {
  /** These two are for presses without a touch. */
  tap(cell: InputKeyCell): void;
  typeVariant(variant: KeyDefinition): void;
}

/**
 * The key that has switched the view stays focused for a screen reader, so what takes its
 * place must be the key that leads back, not a letter.
 */
const getReactKey = ({ cellKey, key, layout }: InputKeyCell) =>
  key.type === "switchView" ? `${layout.x} ${layout.y}` : cellKey;

/** All keys of the view that shows. */
export function InputKeyGrid({ tap, typeVariant }: Props) {
  const { layOut } = useInputMethodInfoStore().getState();
  const cells = useInputMethodInfoState((state) => state.getCells());
  const isCursorMoving = useInputMethodInfoState((state) => state.isCursorMoving);
  const isServiceOn = useAccessibilityState((state) => state.isServiceOn);
  return (
    <View
      // The keys are found by their places.
      pointerEvents={usePointerEvents()}
      style={styles.grid}
      onLayout={({ nativeEvent }) => layOut(nativeEvent.layout)}
    >
      {cells.map((cell) => (
        <KeyCell
          key={getReactKey(cell)}
          cell={cell}
          isBare={isCursorMoving}
          tap={tap}
          typeVariant={isServiceOn ? typeVariant : undefined}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({ grid: { flex: 1, marginTop: INPUT_KEY_GRID_TOP } });
