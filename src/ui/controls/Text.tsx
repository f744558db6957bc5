import { type ComponentPropsWithRef, isValidElement, type ReactNode } from "react";
import { Text as NativeText } from "react-native";
import { i18n } from "../../i18n/i18n";

const RIGHT_TO_LEFT_MARK = "\u200F";
const RIGHT_TO_LEFT_LETTER = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;

/** The layout is never mirrored: what is written from the right still begins beside its icon. */
const ALIGN_LEFT = { textAlign: "left" } as const;
const TEXT_ALIGN_CLASS = /\btext-(center|right)\b/;

/** Keeps its size whatever the phone's font scale: both apps' layouts are drawn for fixed text. */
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

/** A line's first letter gives its direction, also where that is the one of a Latin name. */
const needsRightToLeftMark = (children: ReactNode) =>
  i18n.dir() === "rtl" && hasRightToLeftLetter(children);

function hasRightToLeftLetter(node: ReactNode): boolean {
  if (typeof node === "string") return RIGHT_TO_LEFT_LETTER.test(node);
  if (Array.isArray(node)) return node.some(hasRightToLeftLetter);
  return (
    isValidElement<{ children?: ReactNode }>(node) && hasRightToLeftLetter(node.props.children)
  );
}
