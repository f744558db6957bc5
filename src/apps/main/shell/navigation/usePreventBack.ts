import { createContext, useContext, useEffect } from "react";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

export type BackGuard = () => boolean;

/** Of one page, in the order in which they came. */
export const BackGuardsContext = createContext<Set<BackGuard>>(new Set());

/** Asked before its page is left by going back: `true` keeps the page. Who came last is asked first. */
export function usePreventBack(guard: BackGuard): void {
  const guards = useContext(BackGuardsContext);
  const latestGuard = useLatestRef(guard);
  useEffect(() => {
    const callLatestGuard = () => latestGuard.current();
    guards.add(callLatestGuard);
    return () => {
      guards.delete(callLatestGuard);
    };
  }, [guards, latestGuard]);
}
