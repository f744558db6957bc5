import { create } from "zustand";
import { createAuthGuard, onAuthChange } from "./authChanges";

/** A store of what belongs to who is signed in. It begins anew with the next person. */
export function createPerUserStore<State extends object>(initial: State) {
  const useStore = create<State>()(() => initial);
  onAuthChange(() => useStore.setState(initial, true));
  return Object.assign(useStore, {
    /** Shows what is being read, unless its person has gone by then. */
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
