import { memo, type ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { useKeyboardColors } from "../../keyboardColors";
import { useInputMethodInfoState } from "../inputMethodInfo";
import { INPUT_KEY_GRID_TOP, type InputKeyCell } from "./buildCells";
import { getInputMethodKeyLabel, type InputKey, resolveCompositionKey } from "./InputKey";
import { KeyContent } from "./KeyContent";
import { useReturnKey } from "./useReturnKey";

export const KEY_BORDER_RADIUS = 8.5;

interface Props {
  cell: InputKeyCell;
}

/** Draws itself anew for its own press alone. */
export const KeyCell = memo(function KeyCell({ cell }: Props) {
  switch (cell.key.type) {
    // They are only touched, or draw themselves.
    case "spacer":
    case "composerPanel":
      return null;
    case "return":
      return <ReturnKey cell={cell} />;
    default:
      return <PlainKey cell={cell} />;
  }
});

function PlainKey({ cell }: Props) {
  const { key: color } = useKeyboardColors();
  const key = useCompositionKey(cell.key);
  const label = useInputMethodInfoState(({ shiftState }) =>
    getInputMethodKeyLabel(key, shiftState),
  );
  return (
    <KeyFace cell={cell} name={label || key.type} color={color}>
      <KeyContent cell={cell} inputKey={key} label={label} />
    </KeyFace>
  );
}

function ReturnKey({ cell }: Props) {
  const colors = useKeyboardColors();
  const { isDisabled } = useReturnKey();
  return (
    <KeyFace cell={cell} name="return" color={isDisabled ? colors.key : colors.strong}>
      <KeyContent cell={cell} inputKey={cell.key} label="" />
    </KeyFace>
  );
}

function useCompositionKey(key: InputKey): InputKey {
  useInputMethodEngineState(({ isComposing }) => isComposing && key.compositionOverride);
  return resolveCompositionKey(key);
}

interface FaceProps extends Props {
  name: string;
  color: string;
  children: ReactNode;
}

function KeyFace({ cell, name, color, children }: FaceProps) {
  const isPressed = useInputMethodInfoState((state) => state.pressedCell === cell.cellKey);
  const { x, y, width, height } = cell.layout;
  return (
    <View
      accessibilityLabel={name}
      style={[
        styles.face,
        { left: x, top: y - INPUT_KEY_GRID_TOP, width, height, backgroundColor: color },
        isPressed && styles.pressed,
      ]}
    >
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  face: {
    position: "absolute",
    alignItems: "center",
    justifyContent: "center",
    borderRadius: KEY_BORDER_RADIUS,
  },
  pressed: { opacity: 0.6 },
});
