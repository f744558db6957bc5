import { createContext, useContext, useEffect } from "react";
import { useLatestRef } from "../../../../ui/hooks/useLatestRef";

export type BackGuard = () => boolean;

/**
 * Callbacks that can prevent the user from going back, in the order in which the screen added them.
 */
export const BackGuardsContext = createContext<Set<BackGuard>>(new Set());

/**
 * Calls `guard` when the user tries to go back from this screen. If it returns true, the screen
 * stays open. If there are several guards, the last one added is called first.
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
