import { type ReactNode, useRef } from "react";
import { type Animated, Modal, View } from "react-native";
import { useIsPageFocused } from "../page/useIsPageFocused";
import { ThemeProvider } from "../theme/ThemeProvider";
import { useTheme } from "../theme/useTheme";
import { Toasts } from "./toasts/Toasts";
import { useOpenAnimation } from "./useOpenAnimation";

interface Props {
  isOpen: boolean;
  /** The phone's back control. */
  onRequestClose(): void;
  /** Of its way in, and of its way out, in milliseconds. */
  duration?: number;
  /** The given value is 1 while the window is open. */
  children(progress: Animated.Value): ReactNode;
}

/**
 * Lies over the whole app, but over no page that comes after its own. What it showed
 * last leaves with it and takes no more presses; the next showing begins anew.
 */
export function OverlayWindow({ onRequestClose, duration = 200, children, ...props }: Props) {
  const isPageFocused = useIsPageFocused();
  const isOpen = props.isOpen && isPageFocused;
  const { progress, isVisible, openCount } = useOpenAnimation(isOpen, duration);
  const { colorScheme } = useTheme();
  const content = useRef<ReactNode>(null);
  if (isOpen) content.current = children(progress);
  if (!isVisible) return null;
  return (
    <Modal
      transparent
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={() => {
        if (isOpen) onRequestClose();
      }}
    >
      <ThemeProvider mode={colorScheme}>
        <View
          key={openCount}
          className="flex-1"
          aria-hidden={!isOpen}
          onStartShouldSetResponderCapture={() => !isOpen}
        >
          {content.current}
        </View>
        <Toasts />
      </ThemeProvider>
    </Modal>
  );
}
