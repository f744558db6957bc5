/**
 * Receives a request or a response and returns it, changed or unchanged. If it throws, the
 * remaining middlewares don't run.
 */
export interface Middleware<Value> {
  (value: Value): Value | Promise<Value>;
  /**
   * Identifies the middleware. Requests can skip request middlewares by name
   * (`disableMiddlewares`).
   */
  displayName?: string;
  /** Middlewares with a lower number run first. The default is 0. */
  order?: number;
}

export class MiddlewareManager<Value> {
  readonly middlewares: Middleware<Value>[] = [];

  /** Returns the middlewares with this name, or all middlewares if no name is given. */
  get(displayName?: string): Middleware<Value>[] {
    if (displayName === undefined) return this.middlewares;
    return this.middlewares.filter((middleware) => middleware.displayName === displayName);
  }

  /** Adds a middleware after or before all others that have the same `order`. */
  use(middleware: Middleware<Value>, position: "after" | "before" = "after"): void {
    if (position === "after") this.middlewares.push(middleware);
    else this.middlewares.unshift(middleware);
    this.middlewares.sort((a, b) => (a.order ?? 0) - (b.order ?? 0));
  }

  eject(middleware: Middleware<Value>): void {
    const index = this.middlewares.indexOf(middleware);
    if (index >= 0) this.middlewares.splice(index, 1);
  }

  async apply(
    value: Value,
    options: { blacklist?: string[]; middlewares?: Middleware<Value>[] } = {},
  ): Promise<Value> {
    const { blacklist = [], middlewares = this.middlewares } = options;
    let current = value;
    for (const middleware of middlewares) {
      if (middleware.displayName && blacklist.includes(middleware.displayName)) continue;
      current = await middleware(current);
    }
    return current;
  }
}
