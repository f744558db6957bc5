import type { NavigationOptions } from "../navigation/navigateTo";

type Route = Pick<NavigationOptions, "name" | "params">;

/**
 * Replaces `navigationRef` in tests that don't render pages. It keeps the names and parameters of
 * the open pages.
 */
export class FakeNavigationRef {
  routes: Route[] = [{ name: "Init" }];

  readonly isReady = () => true;
  readonly getRootState = () => ({ routes: this.routes });

  readonly navigate = (name: Route["name"], params?: Route["params"]) => {
    const existingIndex = this.routes.findLastIndex((route) => route.name === name);
    this.routes = [
      ...(existingIndex < 0 ? this.routes : this.routes.slice(0, existingIndex)),
      { name, params } as Route,
    ];
  };

  readonly reset = ({ routes }: { routes: Route[] }) => {
    this.routes = routes;
  };

  /** The names of the open pages, from the bottom of the stack to the top. */
  get routeNames(): string[] {
    return this.routes.map(({ name }) => name);
  }
}
