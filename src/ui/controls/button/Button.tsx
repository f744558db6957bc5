import { useMemo } from "react";
import { mergeClasses } from "../../theme/mergeClasses";
import { Touchable, type TouchableProps } from "../Touchable";
import {
  BUTTON_BORDER_CLASSES,
  BUTTON_FILL_CLASSES,
  BUTTON_SIZES,
  type ButtonAppearance,
  ButtonAppearanceProvider,
} from "./buttonAppearance";

/** Button that sets the size and colour of the `ButtonText` and `ButtonIcon` inside it. */
export function Button(props: TouchableProps & Partial<ButtonAppearance>) {
  const {
    variant = "solid",
    action = "primary",
    size = "md",
    className,
    ...touchableProps
  } = props;
  const appearance = useMemo(() => ({ variant, action, size }), [variant, action, size]);
  return (
    <ButtonAppearanceProvider value={appearance}>
      <Touchable
        {...touchableProps}
        className={mergeClasses(
          "max-w-full flex-row items-center justify-center gap-2 rounded-lg",
          BUTTON_SIZES[size].container,
          variant === "solid" && BUTTON_FILL_CLASSES[action],
          variant === "outline" && ["border", BUTTON_BORDER_CLASSES[action]],
          variant === "link" && action !== "default" && "px-0",
          touchableProps.disabled && "opacity-40",
          className,
        )}
      />
    </ButtonAppearanceProvider>
  );
}
