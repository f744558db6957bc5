import type { NavigationOptions } from "../navigation/goTo";

type Page = Pick<NavigationOptions, "name" | "params">;

/** Stands for `navigationRef` where no pages are drawn: a stack of their names and parameters. */
export class Pages {
  routes: Page[] = [{ name: "Init" }];

  readonly isReady = () => true;
  readonly getRootState = () => ({ routes: this.routes });

  readonly navigate = (name: Page["name"], params?: Page["params"]) => {
    const open = this.routes.findLastIndex((page) => page.name === name);
    this.routes = [
      ...(open < 0 ? this.routes : this.routes.slice(0, open)),
      { name, params } as Page,
    ];
  };

  readonly reset = ({ routes }: { routes: Page[] }) => {
    this.routes = routes;
  };

  /** The first one lies at the bottom. */
  get names(): string[] {
    return this.routes.map(({ name }) => name);
  }
}
