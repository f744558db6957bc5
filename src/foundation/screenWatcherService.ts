import { useEffect } from "react";
import { Dimensions } from "react-native";

/**
 * The current size of the window, as long as the app's screens are mounted. Unlike `SCREEN_WIDTH`
 * and `SCREEN_HEIGHT`, it changes when the user rotates the device.
 */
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
