import { type ReactNode, useRef } from "react";
import { type Animated, Modal, View } from "react-native";
import { useIsPageFocused } from "../page/useIsPageFocused";
import { ThemeProvider } from "../theme/ThemeProvider";
import { useTheme } from "../theme/useTheme";
import { Toasts } from "./toasts/Toasts";
import { useOpenAnimation } from "./useOpenAnimation";

interface Props {
  isOpen: boolean;
  /** Called when the user presses the Back button. */
  onRequestClose(): void;
  /** Duration of the opening and closing animations, in milliseconds. */
  duration?: number;
  /**
   * Renders the content. `progress` is animated from 0 to 1 when the window opens, and back to 0
   * when it closes.
   */
  children(progress: Animated.Value): ReactNode;
}

/**
 * Modal window that covers the whole app. It is hidden while another screen covers the screen that
 * rendered it. During the closing animation, it displays its last content and ignores touches. The
 * content is remounted each time the window opens.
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
