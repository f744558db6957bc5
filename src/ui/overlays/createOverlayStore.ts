import { create } from "zustand";

interface OverlayState<Config> {
  isOpen: boolean;
  /**
   * Kept after the overlay closes, because its content is visible until the closing animation ends.
   */
  config: Config | null;
}

/**
 * Creates the state of an overlay that any code can open. In an app that doesn't render the
 * overlay, nothing happens.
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
    /** Effect for the component that renders the overlay. */
    registerHost() {
      hasHost = true;
      return () => {
        hasHost = false;
        useOverlayState.setState({ isOpen: false, config: null });
      };
    },
  };
}
