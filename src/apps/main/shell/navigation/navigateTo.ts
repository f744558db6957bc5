import { navigationRef } from "./navigationRef";
import type { RootRouteName, RootStackParams } from "./RootStackParams";

/** A page to open, with its parameters. */
export type NavigationOptions = {
  [Name in RootRouteName]: { name: Name; params?: RootStackParams[Name] };
}[RootRouteName];

/** Opens the page, or goes back to it if it is already open. */
export function navigateTo({ name, params }: NavigationOptions): void {
  // React Navigation ignores parameters if they are the same object as last time. A link's target
  // always is, so pass a copy.
  const newParams = params && { ...params };
  navigationRef.navigate(...([name, newParams, { pop: true }] as never));
}

/** Returns the open pages, from the bottom of the stack to the top. */
export function getOpenPages(): { name: RootRouteName }[] {
  const state = navigationRef.isReady() ? navigationRef.getRootState() : undefined;
  return (state?.routes ?? []) as { name: RootRouteName }[];
}
