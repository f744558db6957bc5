import { Animated, Easing } from "react-native";
import { create } from "zustand";
import { startAccessibleTimeout } from "../../../foundation/tasks/startAccessibleTimeout";
import { getMotionDuration } from "../../motion";
import type { ToastOptions } from "../GlobalToast";

export interface ActiveToast extends ToastOptions {
  id: string;
  /** Animated from 0 to 1 when the toast appears, and back to 0 when it disappears. */
  progress: Animated.Value;
  isClosing: boolean;
  cancelTimeout(): void;
}

const ANIMATION_DURATION_MS = 200;
let toastCount = 0;

/** Visible toasts, from the oldest to the newest. */
export const useToasts = create<ActiveToast[]>()(() => []);

const findToast = (id: string) => useToasts.getState().find((toast) => toast.id === id);

export const toastActions = {
  /** Shows a toast and returns its ID. Replaces a visible toast that has the same ID. */
  show({ id = `toast ${++toastCount}`, duration = 3000, ...options }: ToastOptions): string {
    const previous = findToast(id);
    previous?.cancelTimeout();
    const toast: ActiveToast = {
      ...options,
      id,
      progress: previous?.progress ?? new Animated.Value(0),
      isClosing: false,
      cancelTimeout: startAccessibleTimeout(() => toastActions.close(id), duration),
    };
    useToasts.setState((toasts) => [...toasts.filter((item) => item !== previous), toast], true);
    animateToast(toast, 1);
    return id;
  },
  close(id: string): void {
    const toast = findToast(id);
    if (!toast || toast.isClosing) return;
    toast.cancelTimeout();
    const closingToast = { ...toast, isClosing: true };
    useToasts.setState(
      (toasts) => toasts.map((item) => (item === toast ? closingToast : item)),
      true,
    );
    animateToast(closingToast, 0, () => {
      useToasts.setState((toasts) => toasts.filter((item) => item !== closingToast), true);
    });
  },
  closeAll(): void {
    for (const { id } of useToasts.getState()) toastActions.close(id);
  },
  isActive: (id: string): boolean => findToast(id)?.isClosing === false,
};

function animateToast(toast: ActiveToast, toValue: 0 | 1, onEnd?: () => void): void {
  const { id, progress, isClosing } = toast;
  Animated.timing(progress, {
    toValue,
    duration: getMotionDuration(ANIMATION_DURATION_MS),
    easing: Easing.out(Easing.cubic),
    useNativeDriver: true,
  }).start(({ finished }) => {
    // Moving the toast to another window interrupts the animation. In this case, set the final
    // value immediately.
    if (!finished && findToast(id)?.isClosing === isClosing) progress.setValue(toValue);
    onEnd?.();
  });
}
