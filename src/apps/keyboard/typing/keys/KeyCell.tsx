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
  /** Without what stands on it: the space bar moves the caret. */
  isBare: boolean;
}

/** Draws itself anew for its own press alone. */
export const KeyCell = memo(function KeyCell(props: Props) {
  const { key } = props.cell;
  switch (key.type) {
    // They are only touched, or draw themselves.
    case "spacer":
    case "composerPanel":
      return null;
    case "return":
      return <ReturnKey {...props} />;
    default:
      if (key.compositionOverride || key.props?.composingLabel) return <ChangingKey {...props} />;
      return <PlainKey {...props} inputKey={key} />;
  }
});

function PlainKey({ cell, isBare, inputKey }: Props & { inputKey: InputKey }) {
  const { key: color } = useKeyboardColors();
  const label = useInputMethodInfoState(({ shiftState }) =>
    getInputMethodKeyLabel(inputKey, shiftState),
  );
  return (
    <KeyFace cell={cell} name={label || inputKey.type} color={color}>
      {!isBare && <KeyContent cell={cell} inputKey={inputKey} label={label} />}
    </KeyFace>
  );
}

/** Another key while something is being composed. */
function ChangingKey(props: Props) {
  useInputMethodEngineState(({ isComposing }) => isComposing);
  return <PlainKey {...props} inputKey={resolveCompositionKey(props.cell.key)} />;
}

function ReturnKey({ cell, isBare }: Props) {
  const { key, strong } = useKeyboardColors();
  const { isDisabled } = useReturnKey();
  return (
    <KeyFace cell={cell} name="return" color={isDisabled ? key : strong} isDisabled={isDisabled}>
      {!isBare && <KeyContent cell={cell} inputKey={cell.key} label="" />}
    </KeyFace>
  );
}

interface FaceProps {
  cell: InputKeyCell;
  name: string;
  color: string;
  /** Looks the same under a finger. */
  isDisabled?: boolean;
  children: ReactNode;
}

function KeyFace({ cell, name, color, isDisabled = false, children }: FaceProps) {
  const isPressed = useInputMethodInfoState((state) => state.pressedCell === cell.cellKey);
  const { x, y, width, height } = cell.layout;
  return (
    <View
      accessibilityLabel={name}
      style={[
        styles.face,
        { left: x, top: y - INPUT_KEY_GRID_TOP, width, height, backgroundColor: color },
        isPressed && !isDisabled && styles.pressed,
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
