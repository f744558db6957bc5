import type { ReactNode } from "react";

/**
 * In place of react-native-web's: that one takes the focus when a modal opens,
 * and the text field that is being written in would lose it.
 */
export default function ModalFocusTrap({ children }: { children: ReactNode }): ReactNode {
  return children;
}
