import type { ReactElement, ReactNode } from "react";

export interface ToastOptions {
  /** Identifies the toast for `isActive` and `close`. */
  id?: string;
  placement?: "top" | "bottom";
  /** How long the toast stays, in milliseconds. */
  duration?: number;
  render?: (toast: { id: string }) => ReactElement;
}

/** Number of characters from which a message is displayed longer and in smaller text. */
export const LONG_MESSAGE_LENGTH = 150;

export type ToastVariant = "success" | "warning" | "info" | "error";

/** Displays the toasts. `ToastHost` in the main app's root provides the controller. */
export interface ToastController {
  show(options: ToastOptions): unknown;
  close(id: string): void;
  closeAll(): void;
  isActive(id: string): boolean;
  /** Returns a function that renders the message in the style of the variant. */
  renderVariant(variant: ToastVariant, message: ReactNode): NonNullable<ToastOptions["render"]>;
}

let controller: ToastController | undefined;

export function setToastController(next: ToastController | undefined): void {
  controller = next;
}

/**
 * Returns how long to display a message: 3 seconds, and more for the long messages that a server
 * may send.
 */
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

/**
 * Displays short messages, and can be called from any code. In an app without a `ToastHost`, such
 * as the keyboard, nothing happens.
 */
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
