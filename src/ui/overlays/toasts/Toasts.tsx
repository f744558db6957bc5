import { useEffect, useState } from "react";
import { Animated, View } from "react-native";
import { create } from "zustand";
import { type ActiveToast, useToasts } from "./toastState";

/**
 * IDs of all mounted `Toasts` components. There is one in the app's root and one in each overlay
 * window. The last ID belongs to the topmost window.
 */
const useToastLayers = create<symbol[]>()(() => []);

/** Distance between the toasts and the top or bottom edge of the screen, in points. */
export const TOAST_INSET = 60;

/** Displays the current toasts. Only the instance in the topmost window renders them. */
export function Toasts() {
  const [layer] = useState(Symbol);
  const isOnTop = useToastLayers((layers) => layers.at(-1) === layer);
  const toasts = useToasts();
  useEffect(() => {
    useToastLayers.setState((layers) => [...layers, layer], true);
    return () => useToastLayers.setState((layers) => layers.filter((item) => item !== layer), true);
  }, [layer]);
  if (!isOnTop || toasts.length === 0) return null;
  const isAtBottom = ({ placement }: ActiveToast) => placement === "bottom";
  return (
    <View
      pointerEvents="box-none"
      className="absolute inset-0 z-50 justify-between"
      style={{ paddingVertical: TOAST_INSET }}
    >
      <ToastStack toasts={toasts.filter((toast) => !isAtBottom(toast))} from={-24} />
      <ToastStack toasts={toasts.filter(isAtBottom)} from={24} />
    </View>
  );
}

function ToastStack({ toasts, from }: { toasts: ActiveToast[]; from: number }) {
  return (
    <View pointerEvents="box-none" className="items-center gap-2">
      {toasts.map(({ id, progress, render }) => (
        <Animated.View
          key={id}
          style={{
            maxWidth: "100%",
            opacity: progress,
            transform: [
              { translateY: progress.interpolate({ inputRange: [0, 1], outputRange: [from, 0] }) },
            ],
          }}
        >
          {render?.({ id })}
        </Animated.View>
      ))}
    </View>
  );
}
