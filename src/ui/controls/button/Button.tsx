import { useMemo } from "react";
import { mergeClasses } from "../../theme/mergeClasses";
import { Touchable, type TouchableProps } from "../Touchable";
import {
  BUTTON_FILLS,
  BUTTON_LINES,
  BUTTON_SIZES,
  type ButtonLook,
  ButtonLookProvider,
} from "./buttonLook";

/** Give it a `ButtonText`, a `ButtonIcon` or both: they take size and colour from it. */
export function Button(props: TouchableProps & Partial<ButtonLook>) {
  const { variant = "solid", action = "primary", size = "md", className, ...touchable } = props;
  const look = useMemo(() => ({ variant, action, size }), [variant, action, size]);
  return (
    <ButtonLookProvider value={look}>
      <Touchable
        {...touchable}
        className={mergeClasses(
          "max-w-full flex-row items-center justify-center gap-2 rounded-lg",
          BUTTON_SIZES[size].box,
          variant === "solid" && BUTTON_FILLS[action],
          variant === "outline" && ["border", BUTTON_LINES[action]],
          variant === "link" && action !== "default" && "px-0",
          touchable.disabled && "opacity-40",
          className,
        )}
      />
    </ButtonLookProvider>
  );
}
