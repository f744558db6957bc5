import { type ComponentPropsWithRef, isValidElement, type ReactNode } from "react";
import { Text as NativeText } from "react-native";
import { i18n } from "../../i18n/i18n";

const RIGHT_TO_LEFT_MARK = "\u200F";
const RIGHT_TO_LEFT_LETTER = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;

/**
 * Aligns text to the left even in RTL languages, because the layouts aren't mirrored and the icon
 * of a text is still on its left.
 */
const ALIGN_LEFT = { textAlign: "left" } as const;
const TEXT_ALIGN_CLASS = /\btext-(center|right)\b/;

/**
 * Text that ignores the system's font scale, because the layouts of both apps need fixed font
 * sizes.
 */
export function Text({ children, style, ...props }: ComponentPropsWithRef<typeof NativeText>) {
  const needsLeftAlign = i18n.dir() === "rtl" && !TEXT_ALIGN_CLASS.test(props.className ?? "");
  return (
    <NativeText
      allowFontScaling={false}
      style={needsLeftAlign ? [ALIGN_LEFT, style] : style}
      {...props}
    >
      {needsRightToLeftMark(children) && RIGHT_TO_LEFT_MARK}
      {children}
    </NativeText>
  );
}

/**
 * Whether the text must start with a right-to-left mark. Without it, RTL text that begins with a
 * Latin name would be displayed from left to right.
 */
const needsRightToLeftMark = (children: ReactNode) =>
  i18n.dir() === "rtl" && hasRightToLeftLetter(children);

function hasRightToLeftLetter(node: ReactNode): boolean {
  if (typeof node === "string") return RIGHT_TO_LEFT_LETTER.test(node);
  if (Array.isArray(node)) return node.some(hasRightToLeftLetter);
  return (
    isValidElement<{ children?: ReactNode }>(node) && hasRightToLeftLetter(node.props.children)
  );
}
