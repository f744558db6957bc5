import { create } from "zustand";

interface OverlayState<Config> {
  isOpen: boolean;
  /**
   * Content of the overlay. It isn't cleared when the overlay closes, because it stays visible
   * until the closing animation has ended.
   */
  config: Config | null;
}

/**
 * Creates the store of an overlay that any code can open. In an app that doesn't render the
 * overlay, `show` and `close` do nothing.
 */
export function createOverlayStore<Config>() {
  const useOverlayState = create<OverlayState<Config>>()(() => ({ isOpen: false, config: null }));
  let hasHost = false;
  return {
    useOverlayState,
    getState: () => (hasHost ? useOverlayState.getState() : undefined),
    show(config: Config): void {
      if (hasHost) useOverlayState.setState({ isOpen: true, config });
    },
    close(): void {
      if (hasHost) useOverlayState.setState({ isOpen: false });
    },
    /**
     * Enables `show` and `close`. The component that renders the overlay must call this function in
     * an effect.
     */
    registerHost() {
      hasHost = true;
      return () => {
        hasHost = false;
        useOverlayState.setState({ isOpen: false, config: null });
      };
    },
  };
}
