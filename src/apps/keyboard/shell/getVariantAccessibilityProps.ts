import type { AccessibilityActionEvent, AccessibilityProps } from "react-native";
import { t } from "../../../i18n/i18n";
import type { KeyDefinition } from "../../../input-methods/InputMethod";
import { getKeyLabel } from "./getKeyLabel";

const isSpace = (variant: KeyDefinition) => typeof variant === "object" && variant.value === " ";

/**
 * Offers the characters behind a long press or a flick as actions of their key, for
 * TalkBack, Switch Access and Voice Access. Pass an empty list for a key without any:
 * when the property is removed, React Native keeps the actions of before.
 */
export const getVariantAccessibilityProps = (
  variants: KeyDefinition[],
  onSelect: (variant: KeyDefinition) => void,
): AccessibilityProps => ({
  accessibilityActions: variants.map((variant) => ({
    name: getKeyLabel(variant),
    label: isSpace(variant) ? t("keyboard_input__key__space") : getKeyLabel(variant),
  })),
  onAccessibilityAction({ nativeEvent }: AccessibilityActionEvent) {
    const variant = variants.find((item) => getKeyLabel(item) === nativeEvent.actionName);
    if (variant !== undefined) onSelect(variant);
  },
});
