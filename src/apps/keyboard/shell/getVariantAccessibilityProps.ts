import type { AccessibilityActionEvent, AccessibilityProps } from "react-native";
import { t } from "../../../i18n/i18n";
import type { KeyDefinition } from "../../../input-methods/InputMethod";
import { getKeyLabel } from "./getKeyLabel";

const isSpace = (variant: KeyDefinition) => typeof variant === "object" && variant.value === " ";

/**
 * Returns props that offer a key's variants (the characters of its long-press menu or flicks) as
 * accessibility actions, for TalkBack, Switch Access and Voice Access. For a key without variants,
 * pass an empty list: React Native keeps the previous actions if the prop is removed.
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
