import type { ReactNode } from "react";
import { mergeClasses } from "../../theme/mergeClasses";
import { AutoShrinkText } from "../AutoShrinkText";
import { Touchable, type TouchableProps } from "../Touchable";

interface Props extends Omit<TouchableProps, "children"> {
  icon: ReactNode;
  title: string;
  titleClassName?: string;
  /** Limits the title to one line, for rows that are only one line high. */
  isSingleLine?: boolean;
}

/**
 * Button with an icon and a title for an action of a list row. The caller sets the background
 * colour.
 */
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
