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
export const LONG_MESSAGE = 150;

export type ToastVariant = "success" | "warning" | "info" | "error";

/** Draws the toasts. The main app's root has one. */
export interface ToastHost {
  show(options: ToastOptions): unknown;
  close(id: string): void;
  closeAll(): void;
  isActive(id: string): boolean;
  /** How a variant looks; a message that is a view is placed unchanged. */
  renderVariant(variant: ToastVariant, message: ReactNode): NonNullable<ToastOptions["render"]>;
}

let host: ToastHost | undefined;

export function setToastHost(next: ToastHost | undefined): void {
  host = next;
}

/** In milliseconds; a server may have more to say than this app, which is done in three seconds. */
const readingTime = (message: ReactNode) =>
  3000 + 50 * Math.max(0, (typeof message === "string" ? message.length : 0) - LONG_MESSAGE);

const showing = (variant: ToastVariant) => (message: ReactNode, options?: ToastOptions) =>
  host?.show({
    render: host.renderVariant(variant, message),
    placement: "top",
    duration: readingTime(message),
    ...options,
  });

/** Short messages from any code. Without a host, as in the keyboard, nothing happens. */
export const GlobalToast = {
  show: (options: ToastOptions) => host?.show(options),
  success: showing("success"),
  warning: showing("warning"),
  info: showing("info"),
  error: showing("error"),
  close: (id: string) => host?.close(id),
  closeAll: () => host?.closeAll(),
  isActive: (id: string) => host?.isActive(id),
};
