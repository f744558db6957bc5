import { type ComponentProps, useEffect, useRef } from "react";
import { type TextBox, TextInput } from "../controls/TextInput";

const UNTIL_OPEN = 200;

/**
 * The box of a window that is written in first. With `autoFocus` it would have the
 * focus too early: phones bring up no keyboard for a window that is on its way in.
 */
export function AutoFocusInput(props: ComponentProps<typeof TextInput>) {
  const box = useRef<TextBox>(null);
  useEffect(() => {
    const timer = setTimeout(() => box.current?.focus(), UNTIL_OPEN);
    return () => clearTimeout(timer);
  }, []);
  return <TextInput {...props} ref={box} />;
}
