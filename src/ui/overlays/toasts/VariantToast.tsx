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
  /** Words, or a view that is placed unchanged. */
  children: ReactNode;
}

/** A touch sends it away. */
export function VariantToast({ id, variant, children }: Props) {
  const isLong = typeof children === "string" && children.length > LONG_MESSAGE_LENGTH;
  return (
    <Pressable
      nativeID={`toast-${id}`}
      role="alert"
      // Read out as it comes: phones do not do so for the role alone.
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
          // Whole above the keyboard, also on the smallest phones.
          isLong && "text-xs leading-sm",
        )}
      >
        {children}
      </TextOrView>
    </Pressable>
  );
}
