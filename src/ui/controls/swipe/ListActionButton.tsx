import type { ReactNode } from "react";
import { mergeClasses } from "../../theme/mergeClasses";
import { NarrowText } from "../NarrowText";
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
      <NarrowText
        className={mergeClasses(
          "px-1 text-center text-typography-0 text-xs leading-sm",
          titleClassName,
        )}
      >
        {title}
      </NarrowText>
    </Touchable>
  );
}
