import { createContext, useContext, useEffect } from "react";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

export type BackGuard = () => boolean;

/** The guards of one page, in the order in which they were added. */
export const BackGuardsContext = createContext<Set<BackGuard>>(new Set());

/**
 * Calls `guard` when the user wants to go back from this page; if it returns true, the page stays
 * open. The guard that was added last is called first.
 */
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
