import { useEffect, useState } from "react";

/** Returns `flag`, but delays a change from true to false by `delayMs`. */
export function useDelayedFalse(flag: boolean, delayMs: number): boolean {
  const [isTrue, setTrue] = useState(flag);
  if (flag && !isTrue) setTrue(true);
  useEffect(() => {
    if (flag || !isTrue) return;
    const timer = setTimeout(() => setTrue(false), delayMs);
    return () => clearTimeout(timer);
  }, [flag, isTrue, delayMs]);
  return isTrue;
}
