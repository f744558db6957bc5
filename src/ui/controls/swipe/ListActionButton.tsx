import type { ReactNode } from "react";
import { mergeClasses } from "../../theme/mergeClasses";
import { Text } from "../Text";
import { Touchable, type TouchableProps } from "../Touchable";

interface Props extends Omit<TouchableProps, "children"> {
  icon: ReactNode;
  title: string;
  titleClassName?: string;
}

/** Stands behind a row, or at its end. The caller gives the ground. */
export function ListActionButton(props: Props) {
  const { icon, title, titleClassName, className, ...touchable } = props;
  return (
    <Touchable
      {...touchable}
      className={mergeClasses("w-[72px] items-center justify-center gap-1 rounded-xl", className)}
    >
      {icon}
      <Text
        // Two words may stand below each other; a long one shrinks, as it would break anywhere.
        numberOfLines={title.includes(" ") ? 2 : 1}
        adjustsFontSizeToFit
        className={mergeClasses("px-1 text-center text-typography-0 text-xs", titleClassName)}
      >
        {title}
      </Text>
    </Touchable>
  );
}
