import { useRef } from "react";

/** Lets a handler that was registered once read the value of the latest render. */
export function useLatestRef<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  latest.current = value;
  return latest;
}
