import type { ComponentProps } from "react";
import { View } from "react-native";
import { mergeClasses } from "../../theme/mergeClasses";
import { Text } from "../Text";
import { ButtonSpinner } from "./ButtonSpinner";
import { BUTTON_SIZES, BUTTON_TEXT_COLORS, useButtonAppearance } from "./buttonAppearance";

interface Props extends ComponentProps<typeof Text> {
  /** A spinner takes the place of the words, and no more or less room: nothing moves under a finger. */
  isBusy?: boolean;
}

export function ButtonText({ isBusy, className, ...textProps }: Props) {
  const { variant, action, size } = useButtonAppearance();
  return (
    <>
      <Text
        // Two lines have room in each size.
        numberOfLines={2}
        {...textProps}
        className={mergeClasses(
          "shrink text-center font-semibold",
          BUTTON_SIZES[size].text,
          BUTTON_TEXT_COLORS[action][variant],
          className,
          // The same for every alphabet: some would have higher lines of their own.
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
