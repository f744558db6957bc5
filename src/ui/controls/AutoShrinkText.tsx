import type { ComponentProps } from "react";
import { Text } from "./Text";

/** Characters at which a line can break: whitespace, and Thai, Japanese and Chinese characters. */
const BREAKABLE_CHARACTER = /[\s\u0E00-\u0E7F\u3040-\u30FF\u3400-\u9FFF]/;

interface Props extends ComponentProps<typeof Text> {
  children: string;
}

/**
 * Short text for a narrow space. It wraps to a second line if possible. If it still doesn't fit,
 * the font shrinks, so that no word is broken.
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
