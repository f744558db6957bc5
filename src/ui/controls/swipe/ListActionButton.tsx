import type { ReactNode } from "react";
import { mergeClasses } from "../../theme/mergeClasses";
import { TextOrView } from "../TextOrView";
import { Touchable, type TouchableProps } from "../Touchable";

interface Props extends Omit<TouchableProps, "children"> {
  icon: ReactNode;
  /** Words, or a text with a colour of its own. */
  title: ReactNode;
}

/** Stands behind a row, or at its end. The caller gives the ground. */
export function ListActionButton({ icon, title, className, ...touchable }: Props) {
  return (
    <Touchable
      {...touchable}
      className={mergeClasses("w-[72px] items-center justify-center gap-1 rounded-xl", className)}
    >
      {icon}
      <TextOrView numberOfLines={1} className="px-1 text-center text-typography-0 text-xs">
        {title}
      </TextOrView>
    </Touchable>
  );
}
