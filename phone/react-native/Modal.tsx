/** @jsxImportSource react */
import { type ReactNode, useEffect, useRef, useState } from "react";
import { Modal as WebModal } from "react-native-web";
import { InModalContext } from "./InModalContext";
import { openModalWindow } from "./modalWindows";
import { addModalBackHandler } from "./system";

interface Props {
  visible?: boolean;
  onRequestClose?: () => void;
  children?: ReactNode;
}

/**
 * React Native's `Modal`. While it is open, it handles the back button and keeps the focus inside
 * the modal.
 */
export function Modal({ visible = true, onRequestClose, ...props }: Props): ReactNode {
  const latestOnRequestClose = useRef(onRequestClose);
  latestOnRequestClose.current = onRequestClose;
  const contentRef = useRef<HTMLElement>(null);
  // Read the focused element now, before a text field in the modal gets the focus.
  const [previouslyFocused] = useState(() => document.activeElement);
  useEffect(
    () => (visible ? addModalBackHandler(() => latestOnRequestClose.current?.()) : undefined),
    [visible],
  );
  useEffect(() => {
    return visible && contentRef.current
      ? openModalWindow(contentRef.current, previouslyFocused)
      : undefined;
  }, [visible, previouslyFocused]);
  return (
    <InModalContext value={true}>
      <WebModal {...props} ref={contentRef} visible={visible} onRequestClose={onRequestClose} />
    </InModalContext>
  );
}
