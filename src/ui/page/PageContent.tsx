import type { ComponentProps, ElementType } from "react";
import { View } from "react-native";
import { mergeClasses } from "../theme/mergeClasses";

type Props<Component extends ElementType> = {
  as?: Component;
  className?: string;
} & ComponentProps<Component>;

/**
 * Content below the header of a page. By default, it is a `View`. Set `as` to use another
 * component, such as `ScrollView`.
 */
export function PageContent<Component extends ElementType = typeof View>(props: Props<Component>) {
  const { as: Content = View, className, ...contentProps } = props;
  return <Content className={mergeClasses("flex-1 px-4 pb-4", className)} {...contentProps} />;
}
