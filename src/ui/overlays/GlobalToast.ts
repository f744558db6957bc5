import type { ReactElement, ReactNode } from "react";

export interface ToastOptions {
  /** ID for `isActive` and `close`. */
  id?: string;
  placement?: "top" | "bottom";
  /** How long the toast is displayed, in milliseconds. */
  duration?: number;
  render?: (toast: { id: string }) => ReactElement;
}

/** Messages with more characters than this are displayed longer and in a smaller font. */
export const LONG_MESSAGE_LENGTH = 150;

export type ToastVariant = "success" | "warning" | "info" | "error";

/** Interface that `GlobalToast` uses to display toasts. `ToastHost` implements it. */
export interface ToastController {
  show(options: ToastOptions): unknown;
  close(id: string): void;
  closeAll(): void;
  isActive(id: string): boolean;
  /** Returns a function that renders the message in the style of the given variant. */
  renderVariant(variant: ToastVariant, message: ReactNode): NonNullable<ToastOptions["render"]>;
}

let controller: ToastController | undefined;

export function setToastController(next: ToastController | undefined): void {
  controller = next;
}

/**
 * Returns how long to display a message: 3 seconds, or longer for long messages, for example from
 * the server.
 */
const getToastDurationMs = (message: ReactNode) =>
  3000 + 50 * Math.max(0, (typeof message === "string" ? message.length : 0) - LONG_MESSAGE_LENGTH);

const createShowToast = (variant: ToastVariant) => (message: ReactNode, options?: ToastOptions) =>
  controller?.show({
    render: controller.renderVariant(variant, message),
    placement: "top",
    duration: getToastDurationMs(message),
    ...options,
  });

/**
 * Displays toasts in the main app. Any code can call it. In an app without a `ToastHost`, such as
 * the keyboard, it does nothing.
 */
export const GlobalToast = {
  show: (options: ToastOptions) => controller?.show(options),
  success: createShowToast("success"),
  warning: createShowToast("warning"),
  info: createShowToast("info"),
  error: createShowToast("error"),
  close: (id: string) => controller?.close(id),
  closeAll: () => controller?.closeAll(),
  isActive: (id: string) => controller?.isActive(id),
};
