import type { NavigationOptions } from "../navigation/navigateTo";

type Route = Pick<NavigationOptions, "name" | "params">;

/** Stands for `navigationRef` where no pages are drawn: a stack of their names and parameters. */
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

  /** The first one lies at the bottom. */
  get routeNames(): string[] {
    return this.routes.map(({ name }) => name);
  }
}
