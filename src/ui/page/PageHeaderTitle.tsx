import type { ReactNode } from "react";
import type { StyleProp, TextStyle } from "react-native";
import { IS_NARROW_SCREEN } from "../../foundation/platformConstants";
import { mergeClasses } from "../theme/mergeClasses";
import { TEXT_SIZES, type TextSize } from "../theme/textSizes";
import { PageTitle } from "./PageTitle";

interface Props {
  size?: TextSize;
  className?: string;
  style?: StyleProp<TextStyle>;
  children: ReactNode;
}

export function PageHeaderTitle(props: Props) {
  const { size = IS_NARROW_SCREEN ? "sm" : "lg", className, style, children } = props;
  return (
    <PageTitle
      numberOfLines={1}
      adjustsFontSizeToFit
      className={mergeClasses(
        "max-w-[70%] font-semibold text-typography-primary",
        TEXT_SIZES[size],
        className,
      )}
      style={style}
    >
      {children}
    </PageTitle>
  );
}
