import type { ReactNode } from "react";
import { mergeClasses } from "../../theme/mergeClasses";
import { AutoShrinkText } from "../AutoShrinkText";
import { Touchable, type TouchableProps } from "../Touchable";

interface Props extends Omit<TouchableProps, "children"> {
  icon: ReactNode;
  title: string;
  titleClassName?: string;
  /** Behind a row that has one line: its caption has no more. */
  isSingleLine?: boolean;
}

/** Stands behind a row, or at its end. The caller gives the ground. */
export function ListActionButton(props: Props) {
  const { icon, title, titleClassName, isSingleLine, className, ...touchableProps } = props;
  return (
    <Touchable
      {...touchableProps}
      className={mergeClasses("w-[72px] items-center justify-center gap-1 rounded-xl", className)}
    >
      {icon}
      <AutoShrinkText
        {...(isSingleLine && { numberOfLines: 1 })}
        className={mergeClasses(
          "px-0.5 text-center text-typography-0 text-xs leading-sm",
          titleClassName,
        )}
      >
        {title}
      </AutoShrinkText>
    </Touchable>
  );
}
