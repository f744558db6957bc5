import { navigationRef } from "./navigationRef";
import type { RootRouteName, RootStackParams } from "./RootStackParams";

/** A screen to open, and its parameters. */
export type NavigationOptions = {
  [Name in RootRouteName]: { name: Name; params?: RootStackParams[Name] };
}[RootRouteName];

/** Opens the screen, or goes back to it if it is already open. */
export function navigateTo({ name, params }: NavigationOptions): void {
  // React Navigation ignores `params` if it gets the same object as last time. A link to a tab
  // always passes the same object, so copy it.
  const newParams = params && { ...params };
  navigationRef.navigate(...([name, newParams, { pop: true }] as never));
}

/** Returns the open screens, from the bottom of the stack to the top. */
export function getOpenPages(): { name: RootRouteName }[] {
  const state = navigationRef.isReady() ? navigationRef.getRootState() : undefined;
  return (state?.routes ?? []) as { name: RootRouteName }[];
}
