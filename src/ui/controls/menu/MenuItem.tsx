import { mergeClasses } from "../../theme/mergeClasses";
import { Touchable, type TouchableProps } from "../Touchable";
import { useCloseMenu } from "./menuCloseContext";

/** Menu item that closes the menu when the user selects it. */
export function MenuItem({ className, onPress, ...touchableProps }: TouchableProps) {
  const close = useCloseMenu();
  return (
    <Touchable
      role="menuitem"
      {...touchableProps}
      className={mergeClasses(
        "min-w-[200px] flex-row items-center gap-2 rounded-lg p-3",
        touchableProps.disabled && "opacity-40",
        className,
      )}
      pressedClassName="bg-background-100"
      onPress={(event) => {
        close();
        onPress?.(event);
      }}
    />
  );
}
