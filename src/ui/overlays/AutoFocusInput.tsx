import { type ComponentProps, useEffect, useRef } from "react";
import { TextInput, type TextInputInstance } from "../controls/TextInput";

const FOCUS_DELAY_MS = 200;

/**
 * The box of a window that is written in first. With `autoFocus` it would have the
 * focus too early: phones bring up no keyboard for a window that is on its way in.
 */
export function AutoFocusInput(props: ComponentProps<typeof TextInput>) {
  const inputRef = useRef<TextInputInstance>(null);
  useEffect(() => {
    const timer = setTimeout(() => inputRef.current?.focus(), FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return <TextInput {...props} ref={inputRef} />;
}
