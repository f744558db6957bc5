import type { ComponentProps } from "react";
import { mergeClasses } from "../../theme/mergeClasses";
import { Text } from "../Text";
import { BUTTON_SIZES, BUTTON_TEXT_COLORS, useButtonLook } from "./buttonLook";

export function ButtonText({ className, ...text }: ComponentProps<typeof Text>) {
  const { variant, action, size } = useButtonLook();
  return (
    <Text
      // Two lines have room in each size.
      numberOfLines={2}
      {...text}
      className={mergeClasses(
        "shrink text-center font-semibold",
        BUTTON_SIZES[size].text,
        BUTTON_TEXT_COLORS[action][variant],
        className,
        // The same for every alphabet: some would have higher lines of their own.
        !className?.includes("leading-") && "leading-[1.2]",
      )}
    />
  );
}
