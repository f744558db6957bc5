import { StyleSheet } from "react-native";
import { Text } from "../../../../ui/controls/Text";
import { KeyboardIcon } from "../../../../ui/icons/KeyboardIcon";
import { useKeyboardColors } from "../../keyboardColors";
import { useInputMethodInfoState } from "../inputMethodInfo";
import type { InputKeyCell } from "./buildKeyCells";
import type { InputKey } from "./InputKey";
import { KeyLabel } from "./KeyLabel";
import { useReturnKey } from "./useReturnKey";

interface Props {
  cell: InputKeyCell;
  /**
   * Definition of the key with its current function. Some keys change while the user is composing a
   * word.
   */
  inputKey: InputKey;
  /** Visible label for the current shift state. */
  label: string;
}

const CHARACTER_FONT_SIZE = 23;
const DEFAULT_FONT_SIZE = 18;

/** Label or icon of a key. */
export function KeyContent({ cell, inputKey, label }: Props) {
  const { type, subtitle, props } = inputKey;
  if (type === "space" && !label) return <LanguageLabel />;
  switch (type) {
    case "backspace":
      return <BackspaceIcon cell={cell} height={props?.iconSize} />;
    case "shift":
      return <ShiftIcon height={props?.iconSize} />;
    case "return":
      return <ReturnIcon />;
    case "character":
      return <CharacterLabel cell={cell} inputKey={inputKey} label={label} />;
    default: {
      const fontSize = FONT_SIZES[type] ?? DEFAULT_FONT_SIZE;
      return (
        <KeyLabel
          text={label}
          subtitle={subtitle}
          maxFontSize={fontSize}
          keyWidth={cell.layout.width}
        />
      );
    }
  }
}

const FONT_SIZES: Partial<Record<InputKey["type"], number>> = {
  cursorRight: 24,
  rotateClockwise: 23,
  rotateCounterClockwise: 23,
};

function CharacterLabel({ cell, inputKey, label }: Props) {
  const padding = useInputMethodInfoState((state) => {
    const layoutView = state.getLayoutView();
    const paddings = "rows" in layoutView ? layoutView.characterCasePadding : undefined;
    return state.shiftState === "off" ? paddings?.lowercase : paddings?.uppercase;
  });
  const { fontSize = CHARACTER_FONT_SIZE, transform } = inputKey.props?.labelStyle ?? {};
  const { width } = cell.layout;
  return (
    <KeyLabel
      text={label}
      subtitle={inputKey.subtitle}
      // The maximum depends on the key's width and not on the letter, so that all letters on narrow
      // keys have the same size.
      maxFontSize={Math.min(fontSize, width)}
      keyWidth={width}
      style={{ ...padding, transform }}
    />
  );
}

/** Short name of the language in the corner of the space bar. */
function LanguageLabel() {
  const label = useInputMethodInfoState((state) => state.method.shortLabel);
  const { text: color } = useKeyboardColors();
  return <Text style={[styles.shortLabel, { color }]}>{label}</Text>;
}

const getIconSize = (height = 20) => ({ height, width: Math.round(1.2 * height) });

function BackspaceIcon({ cell, height }: { cell: InputKeyCell; height?: number }) {
  const isPressed = useInputMethodInfoState((state) => state.pressedCellKey === cell.cellKey);
  const { text } = useKeyboardColors();
  const name = isPressed ? "deleteFilled" : "delete";
  return <KeyboardIcon name={name} color={text} {...getIconSize(height)} />;
}

const SHIFT_ICONS = { off: "shiftOff", shift: "shiftOn", capsLock: "shiftCapsLock" };

function ShiftIcon({ height }: { height?: number }) {
  const name = useInputMethodInfoState((state) => SHIFT_ICONS[state.shiftState]);
  const { text } = useKeyboardColors();
  return <KeyboardIcon name={name} color={text} {...getIconSize(height)} />;
}

function ReturnIcon() {
  const { returnTypeText, isDisabled } = useReturnKey();
  const { disabledText, textOnPrimary } = useKeyboardColors();
  const name =
    returnTypeText === "none" || returnTypeText === "previous" ? "return" : returnTypeText;
  return <KeyboardIcon name={name} color={isDisabled ? disabledText : textOnPrimary} />;
}

const styles = StyleSheet.create({
  shortLabel: {
    position: "absolute",
    right: 10,
    bottom: 6,
    fontSize: 14,
    lineHeight: 16,
    opacity: 0.4,
  },
});
