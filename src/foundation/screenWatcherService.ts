import { useEffect } from "react";
import { Dimensions } from "react-native";

/** The window's size while an app's screens are mounted: the screen constants stay as they were. */
export class ScreenWatcherService {
  window = Dimensions.get("window");
  #subscription: { remove(): void } | null = null;

  initialize(): void {
    this.window = Dimensions.get("window");
    this.#subscription ??= Dimensions.addEventListener("change", ({ window }) => {
      this.window = window;
    });
  }

  destroy(): void {
    this.#subscription?.remove();
    this.#subscription = null;
  }
}

export const screenWatcherService = new ScreenWatcherService();

export function useScreenWatcher(): void {
  useEffect(() => {
    screenWatcherService.initialize();
    return () => screenWatcherService.destroy();
  }, []);
}
