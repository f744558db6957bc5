import type { ReactNode } from "react";
import { View } from "react-native";
import { TextOrView } from "../../controls/TextOrView";
import { AppIconSet } from "../../icons/AppIconSet";
import { BOX_SHADOW } from "../../theme/shadow";
import type { ToastVariant } from "../GlobalToast";

interface Props {
  id: string;
  variant: ToastVariant;
  /** Words, or a view that is placed unchanged. */
  children: ReactNode;
}

export function VariantToast({ id, variant, children }: Props) {
  return (
    <View
      nativeID={`toast-${id}`}
      className="mx-3 flex-row items-center justify-center gap-3 rounded-xl bg-primary-main p-3"
      style={BOX_SHADOW}
    >
      {variant === "success" && <AppIconSet.CheckIcon size={20} className="text-success-main" />}
      {variant === "error" && <AppIconSet.InfoIcon size={20} className="text-error-main" />}
      <TextOrView
        role="alert"
        className="min-w-0 shrink font-medium text-sm text-typography-0 leading-md"
      >
        {children}
      </TextOrView>
    </View>
  );
}
