import type { ComponentProps } from "react";
import { Text } from "./Text";

/** Characters after which a line may break: whitespace, and Thai, Japanese and Chinese letters. */
const BREAKABLE_CHARACTER = /[\s\u0E00-\u0E7F\u3040-\u30FF\u3400-\u9FFF]/;

interface Props extends ComponentProps<typeof Text> {
  children: string;
}

/**
 * Short text for a narrow space. It wraps to a second line if it can, and becomes smaller before a
 * word would break.
 */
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
