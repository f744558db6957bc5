import { mergeClasses } from "../../theme/mergeClasses";
import { FLOATING_SHADOW } from "../../theme/shadow";
import { Touchable, type TouchableProps } from "../Touchable";
import { type FabSize, FabSizeProvider } from "./fabSize";

const PADDING_CLASSES: Record<FabSize, string> = { sm: "p-2.5", md: "p-3", lg: "p-4" };

const PLACEMENT_CLASSES = {
  "bottom right": "right-4 bottom-4",
  "bottom left": "bottom-4 left-4",
  "top right": "top-4 right-4",
  "top left": "top-4 left-4",
  "top center": "top-4 self-center",
  "bottom center": "bottom-4 self-center",
};

interface Props extends TouchableProps {
  size?: FabSize;
  placement?: keyof typeof PLACEMENT_CLASSES;
}

/** Floating action button. By default, it is in the bottom right corner. */
export function Fab(props: Props) {
  const { size = "md", placement = "bottom right", className, style, ...touchableProps } = props;
  return (
    <FabSizeProvider value={size}>
      <Touchable
        {...touchableProps}
        className={mergeClasses(
          "absolute z-20 flex-row items-center justify-center rounded-full bg-primary-main",
          PADDING_CLASSES[size],
          PLACEMENT_CLASSES[placement],
          touchableProps.disabled && "opacity-40",
          className,
        )}
        style={[FLOATING_SHADOW, style]}
      />
    </FabSizeProvider>
  );
}
