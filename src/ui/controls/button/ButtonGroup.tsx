import { View, type ViewProps } from "react-native";
import { mergeClasses } from "../../theme/mergeClasses";

const GAP_CLASSES = {
  xs: "gap-1",
  sm: "gap-2",
  md: "gap-3",
  lg: "gap-4",
  xl: "gap-5",
  "2xl": "gap-6",
  "3xl": "gap-7",
  "4xl": "gap-8",
};

const DIRECTION_CLASSES = {
  row: "flex-row",
  column: "flex-col",
  "row-reverse": "flex-row-reverse",
  "column-reverse": "flex-col-reverse",
};

interface Props extends ViewProps {
  space?: keyof typeof GAP_CLASSES;
  isAttached?: boolean;
  flexDirection?: keyof typeof DIRECTION_CLASSES;
}

export function ButtonGroup(props: Props) {
  const { space = "md", isAttached, flexDirection = "column", className, ...viewProps } = props;
  const gap = isAttached ? "gap-0" : GAP_CLASSES[space];
  return (
    <View
      {...viewProps}
      className={mergeClasses(DIRECTION_CLASSES[flexDirection], gap, className)}
    />
  );
}
