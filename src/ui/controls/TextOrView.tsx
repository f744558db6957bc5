import type { ComponentProps } from "react";
import { Text } from "./Text";

/** Words are drawn as text; a ready view stays as it is, and nothing draws nothing. */
export function TextOrView({ children, ...textProps }: ComponentProps<typeof Text>) {
  if (!children) return null;
  return typeof children === "object" ? children : <Text {...textProps}>{children}</Text>;
}
