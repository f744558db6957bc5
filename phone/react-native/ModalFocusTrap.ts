import type { ReactNode } from "react";

/**
 * Replaces a component of react-native-web that moves the focus into a modal when it opens. The
 * current text field would lose the focus, and the keyboard would close.
 */
export default function ModalFocusTrap({ children }: { children: ReactNode }): ReactNode {
  return children;
}
