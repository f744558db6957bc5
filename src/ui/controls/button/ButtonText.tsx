import type { ComponentProps } from "react";
import { View } from "react-native";
import { mergeClasses } from "../../theme/mergeClasses";
import { Text } from "../Text";
import { ButtonSpinner } from "./ButtonSpinner";
import { BUTTON_SIZES, BUTTON_TEXT_COLORS, useButtonAppearance } from "./buttonAppearance";

interface Props extends ComponentProps<typeof Text> {
  /**
   * Displays a spinner instead of the text. The button keeps its size, so that the layout doesn't
   * shift.
   */
  isBusy?: boolean;
}

export function ButtonText({ isBusy, className, ...textProps }: Props) {
  const { variant, action, size } = useButtonAppearance();
  return (
    <>
      <Text
        // Every button size has room for two lines.
        numberOfLines={2}
        {...textProps}
        className={mergeClasses(
          "shrink text-center font-semibold",
          BUTTON_SIZES[size].text,
          BUTTON_TEXT_COLORS[action][variant],
          className,
          // Use the same line height for all scripts, because some fonts have taller lines by
          // default.
          !className?.includes("leading-") && "leading-[1.2]",
          isBusy && "opacity-0",
        )}
      />
      {isBusy && (
        <View className="absolute">
          <ButtonSpinner size="small" />
        </View>
      )}
    </>
  );
}
