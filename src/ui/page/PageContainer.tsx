import { View, type ViewProps } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { mergeClasses } from "../theme/mergeClasses";

interface Props extends ViewProps {
  /** Lets the page extend below the status bar. */
  disableTopEdge?: boolean;
  disableBottomEdge?: boolean;
}

/** Root view of a page. Its padding keeps the content clear of the system bars. */
export function PageContainer(props: Props) {
  const { disableTopEdge, disableBottomEdge, className, style, ...viewProps } = props;
  const { top, bottom } = useSafeAreaInsets();
  const safeAreaPadding = {
    paddingTop: disableTopEdge ? 0 : top,
    paddingBottom: disableBottomEdge ? 0 : bottom,
  };
  return (
    <View
      className={mergeClasses("h-full w-full flex-1", className)}
      style={[safeAreaPadding, style]}
      {...viewProps}
    />
  );
}
