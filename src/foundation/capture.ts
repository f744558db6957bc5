/**
 * Wraps an asynchronous method: `before` runs ahead of its first step, `after`
 * with its result ahead of the caller. A rejected call has no `after`.
 *
 *     retry = capture(before, after)(async function (this: Retry, item: Item) { … });
 */
export function capture<This, Args extends unknown[], Result>(
  before: (instance: This, args: Args) => void,
  after: (instance: This, result: Result, args: Args) => void,
) {
  return (method: (this: This, ...args: Args) => Promise<Result>) =>
    async function capturedMethod(this: This, ...args: Args): Promise<Result> {
      before(this, args);
      const result = await method.apply(this, args);
      after(this, result, args);
      return result;
    };
}
