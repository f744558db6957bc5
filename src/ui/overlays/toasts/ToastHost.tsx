import { useEffect } from "react";
import { setToastController } from "../GlobalToast";
import { Toasts } from "./Toasts";
import { toastActions } from "./toastState";
import { VariantToast } from "./VariantToast";

/** Stands once in the main app's root: from then on `GlobalToast` shows something. */
export function ToastHost() {
  useEffect(() => {
    setToastController({
      ...toastActions,
      renderVariant: (variant, message) => (toast) => (
        <VariantToast {...toast} variant={variant}>
          {message}
        </VariantToast>
      ),
    });
    return () => setToastController(undefined);
  }, []);
  return <Toasts />;
}
