import { useRef } from "react";

/**
 * Returns a ref to the value of the latest render, for event handlers that are created only once.
 */
export function useLatestRef<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  latest.current = value;
  return latest;
}
