import type { ComponentProps, ElementType } from "react";
import { View } from "react-native";
import { mergeClasses } from "../theme/mergeClasses";

type Props<Drawn extends ElementType> = { as?: Drawn; className?: string } & ComponentProps<Drawn>;

/** What lies below a page's header: a view, or what `as` names, such as a scroll view. */
export function PageContent<Drawn extends ElementType = typeof View>(props: Props<Drawn>) {
  const { as: Content = View, className, ...others } = props;
  return <Content className={mergeClasses("flex-1 px-4 pb-4", className)} {...others} />;
}
