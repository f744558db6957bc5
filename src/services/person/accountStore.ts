import { create } from "zustand";
import { onPersonChange, untilPersonChanges } from "./personChanges";

/** A store of what belongs to who is signed in. It begins anew with the next person. */
export function accountStore<State extends object>(initial: State) {
  const use = create<State>()(() => initial);
  onPersonChange(() => use.setState(initial, true));
  return Object.assign(use, {
    /** Shows what is being read, unless its person has gone by then. */
    async show<Read extends Partial<State>>(reading: Promise<Read>): Promise<Read> {
      const isWanted = untilPersonChanges();
      const read = await reading;
      if (isWanted()) use.setState(read);
      return read;
    },
  });
}
