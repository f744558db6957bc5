import { memo, type ReactNode } from "react";
import { type AccessibilityProps, StyleSheet, View } from "react-native";
import { useTranslation } from "../../../../i18n/i18n";
import type { KeyDefinition } from "../../../../input-methods/InputMethod";
import { useInputMethodEngineState } from "../../../../keyboard-engine/composition/inputMethodEngineState";
import { useKeyboardColors } from "../../keyboardColors";
import { getVariantAccessibilityProps } from "../../shell/getVariantAccessibilityProps";
import {
  type InputMethodInfoState,
  useInputMethodInfoState,
  useInputMethodInfoStore,
} from "../inputMethodInfo";
import { INPUT_KEY_GRID_TOP, type InputKeyCell } from "./buildKeyCells";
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
  /**
   * Whether to hide the key's label or icon, because the user is moving the caret with the space
   * bar.
   */
  isContentHidden: boolean;
  /** Called when an accessibility service presses the key without a touch. */
  onTap(cell: InputKeyCell): void;
  /**
   * Types a character from the key's long-press menu or flicks. Defined only while an accessibility
   * service is on.
   */
  onSelectVariant?: ((variant: KeyDefinition) => void) | undefined;
}

/** Renders a key. Pressing another key re-renders it only if its appearance or function changes. */
export const KeyCell = memo(function KeyCell(props: Props) {
  const { key } = props.cell;
  switch (key.type) {
    // Spacers are invisible, and `ComposerPanel` renders its own content.
    case "spacer":
    case "composerPanel":
      return null;
    case "return":
      return <ReturnKey {...props} />;
    case "shift":
      return <ShiftKey {...props} />;
    default:
      if (key.type === "switchView" || getNameTranslationKey(key))
        return <KeyWithAccessibleName {...props} />;
      if (key.compositionOverride || key.props?.composingLabel)
        return <CompositionDependentKey {...props} />;
      return <PlainKey {...props} inputKey={key} />;
  }
});

interface PlainKeyProps extends Props, AccessibilityProps {
  inputKey: InputKey;
}

/**
 * Key whose accessibility label is derived from its visible label, unless the caller passes
 * `aria-label`.
 */
function PlainKey({ isContentHidden, inputKey, onSelectVariant, ...faceProps }: PlainKeyProps) {
  const { key: color } = useKeyboardColors();
  const label = useInputMethodInfoState(({ shiftState }) =>
    getInputMethodKeyLabel(inputKey, shiftState),
  );
  const content = !isContentHidden && (
    <KeyContent cell={faceProps.cell} inputKey={inputKey} label={label} />
  );
  const namedFaceProps = { "aria-label": getReadableLabel(inputKey, label), ...faceProps, color };
  return onSelectVariant ? (
    <KeyFaceWithVariants {...namedFaceProps} inputKey={inputKey} onSelectVariant={onSelectVariant}>
      {content}
    </KeyFaceWithVariants>
  ) : (
    <KeyFace {...namedFaceProps}>{content}</KeyFace>
  );
}

/** Matches letters and digits, but not modifiers such as the Japanese voicing mark. */
const LETTER_OR_DIGIT = /[\p{Lu}\p{Ll}\p{Lo}\p{N}]/u;

/**
 * Returns a label that a screen reader can read aloud. Screen readers can't read several symbols in
 * a row, so such a label is replaced by the key's subtitle or, if that isn't readable either, by
 * the character that a tap types.
 */
function getReadableLabel({ type, value, subtitle = "" }: InputKey, label: string): string {
  if (label.length === 1 || LETTER_OR_DIGIT.test(label)) return label;
  if (LETTER_OR_DIGIT.test(subtitle)) return subtitle;
  return type === "character" ? value : label;
}

interface KeyFaceWithVariantsProps extends KeyFaceProps {
  inputKey: InputKey;
  onSelectVariant(variant: KeyDefinition): void;
}

function KeyFaceWithVariants({
  inputKey,
  onSelectVariant,
  ...faceProps
}: KeyFaceWithVariantsProps) {
  const infoStore = useInputMethodInfoStore();
  const value = useInputMethodInfoState(({ shiftState }) =>
    getInputMethodKeyValue(inputKey, shiftState),
  );
  const variants = inputKey.type === "character" ? getVariants(infoStore.getState(), value) : [];
  return <KeyFace {...getVariantAccessibilityProps(variants, onSelectVariant)} {...faceProps} />;
}

/**
 * Returns the characters of the key's long-press menu or flicks, except the character that a tap
 * types.
 */
function getVariants(infoState: InputMethodInfoState, value: string): KeyDefinition[] {
  const layoutView = infoState.getLayoutView();
  const flicks = "flickPress" in layoutView ? layoutView.flickPress?.[value] : undefined;
  const allVariants = flicks ? Object.values(flicks) : (layoutView.longPress?.[value] ?? []);
  return allVariants.filter((variant) => variant && variant !== value);
}

const VIEW_NAME_TRANSLATION_KEYS: Record<string, string> = {
  numeric: "keyboard_input__key__numbers",
  numericGrid: "keyboard_input__key__numbers",
  symbol: "keyboard_input__key__symbols",
};

/**
 * Returns the translation key of the accessibility label, for keys whose visible label can't be
 * read aloud. Keys that switch to the letters don't need one, because their visible label consists
 * of letters.
 */
function getNameTranslationKey({ type, value }: InputKey): string | undefined {
  switch (type) {
    case "backspace":
      return "common__delete";
    case "space":
      return "keyboard_input__key__space";
    case "switchView":
      return VIEW_NAME_TRANSLATION_KEYS[value];
    default:
      return undefined;
  }
}

function KeyWithAccessibleName(props: Props) {
  const { t } = useTranslation();
  const { key } = props.cell;
  const nameTranslationKey = getNameTranslationKey(key);
  return (
    <PlainKey
      {...props}
      inputKey={key}
      {...(nameTranslationKey && { "aria-label": t(nameTranslationKey) })}
    />
  );
}

function ShiftKey(props: Props) {
  const { t } = useTranslation();
  const shiftState = useInputMethodInfoState((state) => state.shiftState);
  const name = shiftState === "capsLock" ? "caps_lock" : "shift";
  const { cell, onTap } = props;
  return (
    <PlainKey
      {...props}
      // Caps lock is also available as an accessibility action, because a double tap on shift is
      // difficult with a screen reader.
      accessibilityActions={[{ name: "capsLock", label: t("keyboard_input__key__caps_lock") }]}
      onAccessibilityAction={() => {
        onTap(cell);
        onTap(cell);
      }}
      inputKey={props.cell.key}
      role="switch"
      aria-checked={shiftState !== "off"}
      aria-label={t(`keyboard_input__key__${name}`)}
    />
  );
}

/** Key whose function or label changes while the user is composing a word. */
function CompositionDependentKey(props: Props) {
  useInputMethodEngineState(({ isComposing }) => isComposing);
  return <PlainKey {...props} inputKey={resolveCompositionKey(props.cell.key)} />;
}

function ReturnKey({ isContentHidden, onSelectVariant: _, ...faceProps }: Props) {
  const { t } = useTranslation();
  const { key, primary } = useKeyboardColors();
  const { returnTypeText, isDisabled } = useReturnKey();
  const name = returnTypeText === "none" ? "return" : returnTypeText;
  return (
    <KeyFace
      {...faceProps}
      aria-label={t(`keyboard_input__return_type__${name}`)}
      aria-disabled={isDisabled}
      color={isDisabled ? key : primary}
    >
      {!isContentHidden && (
        <KeyContent cell={faceProps.cell} inputKey={faceProps.cell.key} label="" />
      )}
    </KeyFace>
  );
}

interface KeyFaceProps
  extends Omit<Props, "isContentHidden" | "onSelectVariant">,
    AccessibilityProps {
  color: string;
  children: ReactNode;
}

function KeyFace({ cell, onTap, color, children, ...accessibilityProps }: KeyFaceProps) {
  const isPressed = useInputMethodInfoState((state) => state.pressedCellKey === cell.cellKey);
  const { x, y, width, height } = cell.layout;
  return (
    <View
      accessible
      focusable
      role="button"
      {...accessibilityProps}
      onClick={() => onTap(cell)}
      style={[
        styles.face,
        { left: x, top: y - INPUT_KEY_GRID_TOP, width, height, backgroundColor: color },
        // Disabled keys look the same when pressed.
        isPressed && !accessibilityProps["aria-disabled"] && styles.pressed,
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
