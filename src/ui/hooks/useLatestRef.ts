import { useRef } from "react";

/**
 * Returns a ref that always contains the value from the latest render. Event handlers that are
 * created only once can use it to read current values.
 */
export function useLatestRef<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  latest.current = value;
  return latest;
}
