import { type ReactNode, useRef } from "react";
import { type Animated, Modal, View } from "react-native";
import { useIsPageFocused } from "../page/useIsPageFocused";
import { ThemeProvider } from "../theme/ThemeProvider";
import { useTheme } from "../theme/useTheme";
import { Toasts } from "./toasts/Toasts";
import { useOpenAnimation } from "./useOpenAnimation";

interface Props {
  isOpen: boolean;
  /** Called when the user goes back. */
  onRequestClose(): void;
  /** Duration of the opening and of the closing animation, in milliseconds. */
  duration?: number;
  /**
   * Renders the content. `progress` goes from 0 to 1 while the window opens, and back while it
   * closes.
   */
  children(progress: Animated.Value): ReactNode;
}

/**
 * Window over the whole app, which is open only while no other page covers the page that contains
 * it. While it closes, it shows its last content and ignores touches. Its content is mounted again
 * each time it opens.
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
