import { createContext, useContext, useEffect } from "react";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

export type Hold = () => boolean;

/** Of one page, in the order in which they came. */
export const HoldsContext = createContext<Set<Hold>>(new Set());

/** Asked before its page is left by going back: `true` keeps the page. Who came last is asked first. */
export function useHoldBack(hold: Hold): void {
  const holds = useContext(HoldsContext);
  const latest = useLatestRef(hold);
  useEffect(() => {
    const ask = () => latest.current();
    holds.add(ask);
    return () => {
      holds.delete(ask);
    };
  }, [holds, latest]);
}
