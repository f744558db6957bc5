import type { ReactElement, ReactNode } from "react";

export interface ToastOptions {
  /** Names the toast for `isActive` and `close`. */
  id?: string;
  placement?: "top" | "bottom";
  /** In milliseconds. */
  duration?: number;
  render?: (toast: { id: string }) => ReactElement;
}

/** In letters. */
export const LONG_MESSAGE_LENGTH = 150;

export type ToastVariant = "success" | "warning" | "info" | "error";

/** Draws the toasts. The main app's root has one. */
export interface ToastController {
  show(options: ToastOptions): unknown;
  close(id: string): void;
  closeAll(): void;
  isActive(id: string): boolean;
  /** How a variant looks; a message that is a view is placed unchanged. */
  renderVariant(variant: ToastVariant, message: ReactNode): NonNullable<ToastOptions["render"]>;
}

let controller: ToastController | undefined;

export function setToastController(next: ToastController | undefined): void {
  controller = next;
}

/** In milliseconds; a server may have more to say than this app, which is done in three seconds. */
const getToastDurationMs = (message: ReactNode) =>
  3000 + 50 * Math.max(0, (typeof message === "string" ? message.length : 0) - LONG_MESSAGE_LENGTH);

const createShowFunction =
  (variant: ToastVariant) => (message: ReactNode, options?: ToastOptions) =>
    controller?.show({
      render: controller.renderVariant(variant, message),
      placement: "top",
      duration: getToastDurationMs(message),
      ...options,
    });

/** Short messages from any code. Without a host, as in the keyboard, nothing happens. */
export const GlobalToast = {
  show: (options: ToastOptions) => controller?.show(options),
  success: createShowFunction("success"),
  warning: createShowFunction("warning"),
  info: createShowFunction("info"),
  error: createShowFunction("error"),
  close: (id: string) => controller?.close(id),
  closeAll: () => controller?.closeAll(),
  isActive: (id: string) => controller?.isActive(id),
};
