import type { ComponentProps, ElementType } from "react";
import { View } from "react-native";
import { mergeClasses } from "../theme/mergeClasses";

type Props<Component extends ElementType> = {
  as?: Component;
  className?: string;
} & ComponentProps<Component>;

/**
 * Content below a page's header. It is a `View`, unless `as` is set, for example to `ScrollView`.
 */
export function PageContent<Component extends ElementType = typeof View>(props: Props<Component>) {
  const { as: Content = View, className, ...contentProps } = props;
  return <Content className={mergeClasses("flex-1 px-4 pb-4", className)} {...contentProps} />;
}
