import { memo, type ReactNode } from "react";
import { type AccessibilityProps, StyleSheet, View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { useKeyboardColors } from "../../keyboardColors";
import { variantActions } from "../../shell/variantActions";
import {
  type InputMethodInfo,
  useInputMethodInfoState,
  useInputMethodInfoStore,
} from "../inputMethodInfo";
import { INPUT_KEY_GRID_TOP, type InputKeyCell } from "./buildCells";
import {
  getInputMethodKeyLabel,
  getInputMethodKeyValue,
  type InputKey,
  resolveCompositionKey,
} from "./InputKey";
import { KeyContent } from "./KeyContent";
import { useReturnKey } from "./useReturnKey";

export const KEY_BORDER_RADIUS = 8.5;

interface Props {
  cell: InputKeyCell;
  /** Without what stands on it: the space bar moves the caret. */
  isBare: boolean;
  /** Taps the key for somebody who has no finger on it. */
  tap(cell: InputKeyCell): void;
  /** Types what a long press or a flick offers. Only while an accessibility service is on. */
  typeVariant?: ((variant: KeyDefinition) => void) | undefined;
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
    case "shift":
      return <ShiftKey {...props} />;
    default:
      if (key.type === "switchView" || nameOf(key)) return <NamedKey {...props} />;
      if (key.compositionOverride || key.props?.composingLabel) return <ChangingKey {...props} />;
      return <PlainKey {...props} inputKey={key} />;
  }
});

interface PlainProps extends Props, AccessibilityProps {
  inputKey: InputKey;
}

/** Unless it is told otherwise, what stands on it is its name. */
function PlainKey({ isBare, inputKey, typeVariant, ...face }: PlainProps) {
  const { key: color } = useKeyboardColors();
  const label = useInputMethodInfoState(({ shiftState }) =>
    getInputMethodKeyLabel(inputKey, shiftState),
  );
  const content = !isBare && <KeyContent cell={face.cell} inputKey={inputKey} label={label} />;
  const named = { "aria-label": label, ...face, color };
  return typeVariant ? (
    <FaceWithVariants {...named} inputKey={inputKey} typeVariant={typeVariant}>
      {content}
    </FaceWithVariants>
  ) : (
    <KeyFace {...named}>{content}</KeyFace>
  );
}

interface FaceWithVariantsProps extends FaceProps {
  inputKey: InputKey;
  typeVariant(variant: KeyDefinition): void;
}

function FaceWithVariants({ inputKey, typeVariant, ...face }: FaceWithVariantsProps) {
  const info = useInputMethodInfoStore();
  const value = useInputMethodInfoState(({ shiftState }) =>
    getInputMethodKeyValue(inputKey, shiftState),
  );
  const variants = inputKey.type === "character" ? getVariants(info.getState(), value) : [];
  return <KeyFace {...variantActions(variants, typeVariant)} {...face} />;
}

/** Without the character that a tap types. */
function getVariants(info: InputMethodInfo, value: string): KeyDefinition[] {
  const view = info.getView();
  const flicks = "flickPress" in view ? view.flickPress?.[value] : undefined;
  const offered = flicks ? Object.values(flicks) : (view.longPress?.[value] ?? []);
  return offered.filter((variant) => variant && variant !== value);
}

const VIEW_NAMES: Record<string, string> = {
  numeric: "keyboard_input__key__numbers",
  numericGrid: "keyboard_input__key__numbers",
  symbol: "keyboard_input__key__symbols",
};

/** For a key whose label nobody would say; those that lead to letters show some. */
function nameOf({ type, value }: InputKey): string | undefined {
  switch (type) {
    case "backspace":
      return "common__delete";
    case "space":
      return "keyboard_input__key__space";
    case "switchView":
      return VIEW_NAMES[value];
    default:
      return undefined;
  }
}

function NamedKey(props: Props) {
  const { t } = useTranslation();
  const { key } = props.cell;
  const name = nameOf(key);
  return <PlainKey {...props} inputKey={key} {...(name && { "aria-label": t(name) })} />;
}

function ShiftKey(props: Props) {
  const { t } = useTranslation();
  const shiftState = useInputMethodInfoState((state) => state.shiftState);
  const name = shiftState === "capsLock" ? "caps_lock" : "shift";
  const { cell, tap } = props;
  return (
    <PlainKey
      {...props}
      // Two taps that are quick enough to lock it are hard to do without touching the key.
      accessibilityActions={[{ name: "capsLock", label: t("keyboard_input__key__caps_lock") }]}
      onAccessibilityAction={() => {
        tap(cell);
        tap(cell);
      }}
      inputKey={props.cell.key}
      role="switch"
      aria-checked={shiftState !== "off"}
      aria-label={t(`keyboard_input__key__${name}`)}
    />
  );
}

/** Another key while something is being composed. */
function ChangingKey(props: Props) {
  useInputMethodEngineState(({ isComposing }) => isComposing);
  return <PlainKey {...props} inputKey={resolveCompositionKey(props.cell.key)} />;
}

function ReturnKey({ isBare, typeVariant: _, ...face }: Props) {
  const { t } = useTranslation();
  const { key, strong } = useKeyboardColors();
  const { returnTypeText, isDisabled } = useReturnKey();
  const name = returnTypeText === "none" ? "return" : returnTypeText;
  return (
    <KeyFace
      {...face}
      aria-label={t(`keyboard_input__return_type__${name}`)}
      aria-disabled={isDisabled}
      color={isDisabled ? key : strong}
    >
      {!isBare && <KeyContent cell={face.cell} inputKey={face.cell.key} label="" />}
    </KeyFace>
  );
}

interface FaceProps extends Omit<Props, "isBare" | "typeVariant">, AccessibilityProps {
  color: string;
  children: ReactNode;
}

function KeyFace({ cell, tap, color, children, ...accessibility }: FaceProps) {
  const isPressed = useInputMethodInfoState((state) => state.pressedCell === cell.cellKey);
  const { x, y, width, height } = cell.layout;
  return (
    <View
      accessible
      focusable
      role="button"
      {...accessibility}
      onClick={() => tap(cell)}
      style={[
        styles.face,
        { left: x, top: y - INPUT_KEY_GRID_TOP, width, height, backgroundColor: color },
        // Looks the same under a finger when it does nothing.
        isPressed && !accessibility["aria-disabled"] && styles.pressed,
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
