import { forwardRef, type ReactNode, type Ref } from "react";
import { View as WebView } from "react-native-web";
import { useAccessibilityActions } from "./useAccessibilityActions";

interface Props {
  onClick?(event: MouseEvent): void;
}

/**
 * The render function of react-native-web's `View`. Calling it directly avoids an extra component
 * for each of the many views.
 */
const { render } = WebView as unknown as {
  render(props: object, ref: Ref<HTMLElement>): ReactNode;
};

export const View = forwardRef<HTMLElement, Props>(function View({ onClick, ...otherProps }, ref) {
  const props = useAccessibilityActions(otherProps);
  if (!onClick) return render(props, ref);
  // As on Android, call `onClick` only for presses without a touch, for example by a screen reader.
  const handleClick = (event: MouseEvent) => event.detail === 0 && onClick(event);
  return render({ ...props, onClick: handleClick }, ref);
});
