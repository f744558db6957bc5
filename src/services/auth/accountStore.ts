import { create } from "zustand";
import { createAuthGuard, onAuthChange } from "./authChanges";

/** A store of what belongs to who is signed in. It begins anew with the next person. */
export function createPerUserStore<State extends object>(initial: State) {
  const use = create<State>()(() => initial);
  onAuthChange(() => use.setState(initial, true));
  return Object.assign(use, {
    /** Shows what is being read, unless its person has gone by then. */
    async show<Read extends Partial<State>>(reading: Promise<Read>): Promise<Read> {
      const isWanted = createAuthGuard();
      const read = await reading;
      if (isWanted()) use.setState(read);
      return read;
    },
  });
}
