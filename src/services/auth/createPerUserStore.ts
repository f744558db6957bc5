import { create } from "zustand";
import { createAuthGuard, onAuthChange } from "./authChanges";

/** Creates a store for data of the signed-in user. It is reset at each sign-in and sign-out. */
export function createPerUserStore<State extends object>(initial: State) {
  const useStore = create<State>()(() => initial);
  onAuthChange(() => useStore.setState(initial, true));
  return Object.assign(useStore, {
    /** Puts the data into the store once it has loaded, unless the user has changed by then. */
    async setStateFrom<LoadedState extends Partial<State>>(
      statePromise: Promise<LoadedState>,
    ): Promise<LoadedState> {
      const isSameAuth = createAuthGuard();
      const loadedState = await statePromise;
      if (isSameAuth()) useStore.setState(loadedState);
      return loadedState;
    },
  });
}
