/** @jsxImportSource react */
import { type ReactNode, useEffect, useRef, useState } from "react";
import { Modal as WebModal } from "react-native-web";
import { InModal } from "./InModal";
import { onBackInModal } from "./system";
import { openWindow } from "./windows";

interface Props {
  visible?: boolean;
  onRequestClose?: () => void;
  children?: ReactNode;
}

/** While it shows, the back control belongs to it, and the focus. */
export function Modal({ visible = true, onRequestClose, ...props }: Props): ReactNode {
  const close = useRef(onRequestClose);
  close.current = onRequestClose;
  const content = useRef<HTMLElement>(null);
  // Before a field of its own takes the focus.
  const [focused] = useState(() => document.activeElement);
  useEffect(() => (visible ? onBackInModal(() => close.current?.()) : undefined), [visible]);
  useEffect(() => {
    return visible && content.current ? openWindow(content.current, focused) : undefined;
  }, [visible, focused]);
  return (
    <InModal value={true}>
      <WebModal {...props} ref={content} visible={visible} onRequestClose={onRequestClose} />
    </InModal>
  );
}
