import type { ComponentProps } from "react";
import { Text } from "./Text";

/**
 * Renders a string as `Text` and an element unchanged. Renders nothing if there are no children.
 */
export function TextOrView({ children, ...textProps }: ComponentProps<typeof Text>) {
  if (!children) return null;
  return typeof children === "object" ? children : <Text {...textProps}>{children}</Text>;
}
