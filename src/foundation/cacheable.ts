import { isDeepEqual } from "./isDeepEqual";

/**
 * Lets a call join one that is still running with equal arguments. A settled
 * result is never used again: the next call runs anew.
 *
 *     fetchUser = cacheable(async (id: string) => { … });
 */
export function cacheable<This, Args extends unknown[], Result>(
  operation: (this: This, ...args: Args) => Promise<Result>,
): (this: This, ...args: Args) => Promise<Result> {
  const running = new Set<{ self: This; args: Args; result: Promise<Result> }>();
  return function joined(this: This, ...args: Args) {
    for (const run of running) {
      if (run.self === this && isDeepEqual(run.args, args)) return run.result;
    }
    const run = { self: this, args, result: operation.apply(this, args) };
    const forget = () => running.delete(run);
    running.add(run);
    run.result.then(forget, forget);
    return run.result;
  };
}
