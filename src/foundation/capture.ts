/**
 * Wraps an async method with two callbacks. `before` runs before the method. `after` receives the
 * method's result before the caller does, and isn't called if the method rejects.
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
