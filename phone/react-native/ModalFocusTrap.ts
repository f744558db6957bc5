import type { ReactNode } from "react";

/**
 * Replaces a component of react-native-web that moves the focus into a modal when it opens. That
 * would take the focus from the current text field and close the keyboard.
 */
export default function ModalFocusTrap({ children }: { children: ReactNode }): ReactNode {
  return children;
}
