import type { ReactNode } from "react";
import { Pressable } from "react-native";
import { TextOrView } from "../../controls/TextOrView";
import { AppIconSet } from "../../icons/AppIconSet";
import { mergeClasses } from "../../theme/mergeClasses";
import { MESSAGE_SHADOW } from "../../theme/shadow";
import { LONG_MESSAGE_LENGTH, type ToastVariant } from "../GlobalToast";
import { toastActions } from "./toastState";

interface Props {
  id: string;
  variant: ToastVariant;
  /** A string is displayed as text. An element is rendered unchanged. */
  children: ReactNode;
}

/** Toast with a message. Successes and errors also have an icon. A tap closes the toast. */
export function VariantToast({ id, variant, children }: Props) {
  const isLong = typeof children === "string" && children.length > LONG_MESSAGE_LENGTH;
  return (
    <Pressable
      nativeID={`toast-${id}`}
      role="alert"
      // On Android, the `alert` role alone doesn't make screen readers announce the toast.
      aria-live="assertive"
      className="mx-3 flex-row items-center justify-center gap-3 rounded-xl bg-primary-main p-3"
      style={MESSAGE_SHADOW}
      onPress={() => toastActions.close(id)}
    >
      {variant === "success" && <AppIconSet.CheckIcon size={20} className="text-success-main" />}
      {variant === "error" && <AppIconSet.InfoIcon size={20} className="text-error-main" />}
      <TextOrView
        className={mergeClasses(
          "min-w-0 shrink font-medium text-sm text-typography-0 leading-md",
          // Use a smaller font for long messages, because they must fit above the keyboard even on
          // the smallest screens.
          isLong && "text-xs leading-sm",
        )}
      >
        {children}
      </TextOrView>
    </Pressable>
  );
}
