import { useEffect, useState } from "react";

/** True with the flag, and so many milliseconds longer. */
export function useStaysTrue(flag: boolean, duration: number): boolean {
  const [isTrue, setTrue] = useState(flag);
  if (flag && !isTrue) setTrue(true);
  useEffect(() => {
    if (flag || !isTrue) return;
    const timer = setTimeout(() => setTrue(false), duration);
    return () => clearTimeout(timer);
  }, [flag, isTrue, duration]);
  return isTrue;
}
