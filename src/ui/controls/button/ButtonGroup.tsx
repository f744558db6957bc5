import { View, type ViewProps } from "react-native";
import { mergeClasses } from "../../theme/mergeClasses";

const GAPS = {
  xs: "gap-1",
  sm: "gap-2",
  md: "gap-3",
  lg: "gap-4",
  xl: "gap-5",
  "2xl": "gap-6",
  "3xl": "gap-7",
  "4xl": "gap-8",
};

const DIRECTIONS = {
  row: "flex-row",
  column: "flex-col",
  "row-reverse": "flex-row-reverse",
  "column-reverse": "flex-col-reverse",
};

interface Props extends ViewProps {
  space?: keyof typeof GAPS;
  isAttached?: boolean;
  flexDirection?: keyof typeof DIRECTIONS;
}

export function ButtonGroup(props: Props) {
  const { space = "md", isAttached, flexDirection = "column", className, ...viewProps } = props;
  const gap = isAttached ? "gap-0" : GAPS[space];
  return (
    <View {...viewProps} className={mergeClasses(DIRECTIONS[flexDirection], gap, className)} />
  );
}
