import { isDeepEqual } from "./isDeepEqual";

/**
 * Deduplicates concurrent calls: calls on the same object with equal arguments share one promise.
 * Results aren't cached: once the promise has settled, the next call runs the function again.
 *
 *     fetchUser = cacheable(async (id: string) => { … });
 */
export function cacheable<This, Args extends unknown[], Result>(
  operation: (this: This, ...args: Args) => Promise<Result>,
): (this: This, ...args: Args) => Promise<Result> {
  const pendingCalls = new Set<{ thisValue: This; args: Args; result: Promise<Result> }>();
  return function shareCall(this: This, ...args: Args) {
    for (const call of pendingCalls) {
      if (call.thisValue === this && isDeepEqual(call.args, args)) return call.result;
    }
    const call = { thisValue: this, args, result: operation.apply(this, args) };
    const removeCall = () => pendingCalls.delete(call);
    pendingCalls.add(call);
    call.result.then(removeCall, removeCall);
    return call.result;
  };
}
