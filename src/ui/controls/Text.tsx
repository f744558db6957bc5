import type { ComponentProps, ReactNode } from "react";
import { Text as NativeText } from "react-native";
import { i18n } from "../../i18n/i18n";

const RIGHT_TO_LEFT_MARK = "\u200F";
const RIGHT_TO_LEFT_LETTER = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC]/;

/** Keeps its size whatever the phone's font scale: both apps' layouts are drawn for fixed text. */
export function Text({ children, ...props }: ComponentProps<typeof NativeText>) {
  return (
    <NativeText allowFontScaling={false} {...props}>
      {runsTheWrongWay(children) && RIGHT_TO_LEFT_MARK}
      {children}
    </NativeText>
  );
}

/** A line's first letter gives its direction, also where that is the one of a Latin name. */
function runsTheWrongWay(children: ReactNode): boolean {
  const pieces = Array.isArray(children) ? children : [children];
  const hasLetter = pieces.some(
    (piece) => typeof piece === "string" && RIGHT_TO_LEFT_LETTER.test(piece),
  );
  return hasLetter && i18n.dir() === "rtl";
}
