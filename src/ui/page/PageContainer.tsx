import { View, type ViewProps } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { mergeClasses } from "../theme/mergeClasses";

interface Props extends ViewProps {
  /** Removes the padding at the top, so that the page extends behind the status bar. */
  disableTopEdge?: boolean;
  disableBottomEdge?: boolean;
}

/** Root view of a page. Its padding prevents the system bars from covering the content. */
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
