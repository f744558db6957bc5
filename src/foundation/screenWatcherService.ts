import { useEffect } from "react";
import { Dimensions } from "react-native";

/**
 * Provides the window's current size. Unlike `SCREEN_WIDTH` and `SCREEN_HEIGHT`, it is updated when
 * the user rotates the device.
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
