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

/** While it shows, the back control belongs to it, and the focus. */
export function Modal({ visible = true, onRequestClose, ...props }: Props): ReactNode {
  const latestOnRequestClose = useRef(onRequestClose);
  latestOnRequestClose.current = onRequestClose;
  const contentRef = useRef<HTMLElement>(null);
  // Before a field of its own takes the focus.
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
