import type { NavigationOptions } from "../navigation/navigateTo";

type Route = Pick<NavigationOptions, "name" | "params">;

/**
 * Fake `navigationRef` for tests that don't render screens. Stores the names and parameters of the
 * open screens.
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

  /** Names of the open screens, from the bottom of the stack to the top. */
  get routeNames(): string[] {
    return this.routes.map(({ name }) => name);
  }
}
