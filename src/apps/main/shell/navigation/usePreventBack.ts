import { createContext, useContext, useEffect } from "react";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

export type BackGuard = () => boolean;

/** Of one page, in the order in which they came. */
export const BackGuardsContext = createContext<Set<BackGuard>>(new Set());

/** Asked before its page is left by going back: `true` keeps the page. Who came last is asked first. */
export function usePreventBack(hold: BackGuard): void {
  const holds = useContext(BackGuardsContext);
  const latest = useLatestRef(hold);
  useEffect(() => {
    const ask = () => latest.current();
    holds.add(ask);
    return () => {
      holds.delete(ask);
    };
  }, [holds, latest]);
}
