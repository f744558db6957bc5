import { useRef } from "react";

/**
 * Returns a ref that always contains the value from the latest render. Use it to read current
 * values in event handlers that are created only once.
 */
export function useLatestRef<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  latest.current = value;
  return latest;
}
