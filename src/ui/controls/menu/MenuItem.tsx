import { mergeClasses } from "../../theme/mergeClasses";
import { Touchable, type TouchableProps } from "../Touchable";
import { useMenuClose } from "./menuClose";

/** Choosing it closes the menu. */
export function MenuItem({ className, onPress, ...touchable }: TouchableProps) {
  const close = useMenuClose();
  return (
    <Touchable
      role="menuitem"
      {...touchable}
      className={mergeClasses(
        "min-w-[200px] flex-row items-center gap-2 rounded-lg p-3",
        touchable.disabled && "opacity-40",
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
