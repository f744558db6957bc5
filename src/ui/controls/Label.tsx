import type { ComponentProps } from "react";
import { mergeClasses } from "../theme/mergeClasses";
import { TEXT_SIZES, type TextSize } from "../theme/textSizes";
import { Text } from "./Text";

export interface LabelProps extends ComponentProps<typeof Text> {
  size?: TextSize;
  bold?: boolean;
  underline?: boolean;
  strikeThrough?: boolean;
  italic?: boolean;
  /** Makes the text extra small and overrides `size`. */
  sub?: boolean;
  highlight?: boolean;
}

/** Text with options for its size and emphasis. */
export function Label(props: LabelProps) {
  const {
    size = "md",
    bold,
    underline,
    strikeThrough,
    italic,
    sub,
    highlight,
    ...textProps
  } = props;
  return (
    <Text
      {...textProps}
      className={mergeClasses(
        TEXT_SIZES[sub ? "xs" : size],
        bold && "font-bold",
        underline && "underline",
        strikeThrough && "line-through",
        italic && "italic",
        highlight && "bg-tertiary-200",
        textProps.className,
      )}
    />
  );
}
