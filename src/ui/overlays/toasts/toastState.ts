import { Animated, Easing } from "react-native";
import { create } from "zustand";
import { getMotionDuration } from "../../motion";
import type { ToastOptions } from "../GlobalToast";

export interface ShownToast extends ToastOptions {
  id: string;
  /** 1 once it is there; it goes back to 0 on its way out. */
  progress: Animated.Value;
  isLeaving: boolean;
  timer: ReturnType<typeof setTimeout>;
}

const MOVE = 200;
let count = 0;

/** The newest last. */
export const useToasts = create<ShownToast[]>()(() => []);

const find = (id: string) => useToasts.getState().find((toast) => toast.id === id);

export const toastActions = {
  /** Another toast with the same id makes way at once. */
  show({ id = `toast ${++count}`, duration = 3000, ...options }: ToastOptions): string {
    const before = find(id);
    if (before) clearTimeout(before.timer);
    const toast: ShownToast = {
      ...options,
      id,
      progress: before?.progress ?? new Animated.Value(0),
      isLeaving: false,
      timer: setTimeout(() => toastActions.close(id), duration),
    };
    useToasts.setState((toasts) => [...toasts.filter((each) => each !== before), toast], true);
    move(toast, 1);
    return id;
  },
  close(id: string): void {
    const toast = find(id);
    if (!toast || toast.isLeaving) return;
    clearTimeout(toast.timer);
    const leaving = { ...toast, isLeaving: true };
    useToasts.setState((toasts) => toasts.map((each) => (each === toast ? leaving : each)), true);
    move(leaving, 0, () => {
      useToasts.setState((toasts) => toasts.filter((each) => each !== leaving), true);
    });
  },
  closeAll(): void {
    for (const { id } of useToasts.getState()) toastActions.close(id);
  },
  isActive: (id: string): boolean => find(id)?.isLeaving === false,
};

function move(toast: ShownToast, toValue: 0 | 1, onEnd?: () => void): void {
  const { id, progress, isLeaving } = toast;
  Animated.timing(progress, {
    toValue,
    duration: getMotionDuration(MOVE),
    easing: Easing.out(Easing.cubic),
    useNativeDriver: true,
  }).start(({ finished }) => {
    // A toast that has changed windows stands still: what is drawn nowhere does not move.
    if (!finished && find(id)?.isLeaving === isLeaving) progress.setValue(toValue);
    onEnd?.();
  });
}
