/** Takes a value and gives it back, changed or replaced. A rejection ends the chain. */
export interface Middleware<Value> {
  (value: Value): Value | Promise<Value>;
  /** By this name a call can skip it. */
  displayName?: string;
  /** Lower runs first; 0 when absent. */
  order?: number;
}

export class MiddlewareManager<Value> {
  readonly middlewares: Middleware<Value>[] = [];

  /** Those of that name, or all. */
  get(displayName?: string): Middleware<Value>[] {
    if (displayName === undefined) return this.middlewares;
    return this.middlewares.filter((middleware) => middleware.displayName === displayName);
  }

  /** Puts it behind or in front of those with the same order. */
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
