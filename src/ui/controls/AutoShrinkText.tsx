import type { ComponentProps } from "react";
import { Text } from "./Text";

/** Besides blanks: Thai, Japanese and Chinese letters, which a line may end between. */
const BREAKABLE_CHARACTER = /[\s\u0E00-\u0E7F\u3040-\u30FF\u3400-\u9FFF]/;

interface Props extends ComponentProps<typeof Text> {
  children: string;
}

/** A few words where there is little room: on two lines if need be, and smaller before a word breaks. */
export function AutoShrinkText({ children, ...textProps }: Props) {
  return (
    <Text
      numberOfLines={BREAKABLE_CHARACTER.test(children) ? 2 : 1}
      adjustsFontSizeToFit
      {...textProps}
    >
      {children}
    </Text>
  );
}
