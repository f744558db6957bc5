import { type ComponentProps, useEffect, useRef } from "react";
import { TextInput, type TextInputInstance } from "../controls/TextInput";

const FOCUS_DELAY_MS = 200;

/**
 * Text input that gets the focus after its window has opened. `autoFocus` would set the focus too
 * early: Android doesn't show the keyboard for a window that is still opening.
 */
export function AutoFocusInput(props: ComponentProps<typeof TextInput>) {
  const inputRef = useRef<TextInputInstance>(null);
  useEffect(() => {
    const timer = setTimeout(() => inputRef.current?.focus(), FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return <TextInput {...props} ref={inputRef} />;
}
