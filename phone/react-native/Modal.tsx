/** @jsxImportSource react */
import { type ReactNode, useEffect, useRef } from "react";
import { Modal as WebModal } from "react-native-web";
import { onBackInModal } from "./system";

interface Props {
  visible?: boolean;
  onRequestClose?: () => void;
  children?: ReactNode;
}

/** While it shows, the back control belongs to it. */
export function Modal({ visible = true, onRequestClose, ...props }: Props): ReactNode {
  const close = useRef(onRequestClose);
  close.current = onRequestClose;
  useEffect(() => (visible ? onBackInModal(() => close.current?.()) : undefined), [visible]);
  return <WebModal {...props} visible={visible} onRequestClose={onRequestClose} />;
}
