import { useEffect } from "react";
import { setToastController } from "../GlobalToast";
import { Toasts } from "./Toasts";
import { toastActions } from "./toastState";
import { VariantToast } from "./VariantToast";

/**
 * Renders the toasts of `GlobalToast`, which does nothing without this component. Belongs in the
 * main app's root.
 */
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
