import { create } from "zustand";
import { createSameAuthCheck, onAuthChange } from "./authChanges";

/**
 * Creates a store for the signed-in user's data. The store is reset at each sign-in and sign-out.
 */
export function createPerUserStore<State extends object>(initial: State) {
  const useStore = create<State>()(() => initial);
  onAuthChange(() => useStore.setState(initial, true));
  return Object.assign(useStore, {
    /**
     * Updates the store when the promise resolves, unless the user has signed in or out in the
     * meantime.
     */
    async setStateFrom<LoadedState extends Partial<State>>(
      statePromise: Promise<LoadedState>,
    ): Promise<LoadedState> {
      const isSameAuth = createSameAuthCheck();
      const loadedState = await statePromise;
      if (isSameAuth()) useStore.setState(loadedState);
      return loadedState;
    },
  });
}
