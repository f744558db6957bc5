import { create } from "zustand";

interface OverlayState<Config> {
  isOpen: boolean;
  /** Stays when the overlay closes: its content is still seen as it leaves. */
  config: Config | null;
}

/**
 * What one of the app's own overlays shows. Any code may ask for it; nothing
 * happens in an app that does not draw it.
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
    /** For the effect of whoever draws it. */
    registerHost() {
      hasHost = true;
      return () => {
        hasHost = false;
        useOverlayState.setState({ isOpen: false, config: null });
      };
    },
  };
}
