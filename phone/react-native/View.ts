import { forwardRef, type ReactNode, type Ref } from "react";
import { View as WebView } from "react-native-web";
import { useAccessibilityActions } from "./useAccessibilityActions";

interface Props {
  onClick?(event: MouseEvent): void;
}

/** The library's view without a component around it, of which there would be very many. */
const { render } = WebView as unknown as {
  render(props: object, ref: Ref<HTMLElement>): ReactNode;
};

export const View = forwardRef<HTMLElement, Props>(function View({ onClick, ...otherProps }, ref) {
  const props = useAccessibilityActions(otherProps);
  if (!onClick) return render(props, ref);
  // Android reports a click only for a press without a finger.
  const handleClick = (event: MouseEvent) => event.detail === 0 && onClick(event);
  return render({ ...props, onClick: handleClick }, ref);
});
