import { create } from "zustand";

interface State<Config> {
  isOpen: boolean;
  /** Stays when the overlay closes: its content is still seen as it leaves. */
  config: Config | null;
}

/**
 * What one of the app's own overlays shows. Any code may ask for it; nothing
 * happens in an app that does not draw it.
 */
export function overlayState<Config>() {
  const use = create<State<Config>>()(() => ({ isOpen: false, config: null }));
  let isHosted = false;
  return {
    use,
    getState: () => (isHosted ? use.getState() : undefined),
    show(config: Config): void {
      if (isHosted) use.setState({ isOpen: true, config });
    },
    close(): void {
      if (isHosted) use.setState({ isOpen: false });
    },
    /** For the effect of whoever draws it. */
    host() {
      isHosted = true;
      return () => {
        isHosted = false;
        use.setState({ isOpen: false, config: null });
      };
    },
  };
}
