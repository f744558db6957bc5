import { navigationRef } from "./navigationRef";
import type { RootRouteName, RootStackParams } from "./RootStackParams";

/** A page, and what it is told. */
export type NavigationOptions = {
  [Name in RootRouteName]: { name: Name; params?: RootStackParams[Name] };
}[RootRouteName];

/** Back to that page where it is open, else on to it. */
export function navigateTo({ name, params }: NavigationOptions): void {
  // React Navigation leaves out what it was given before, and a link's target is always the same object.
  const newParams = params && { ...params };
  navigationRef.navigate(...([name, newParams, { pop: true }] as never));
}

/** The first one lies at the bottom. */
export function getOpenPages(): { name: RootRouteName }[] {
  const state = navigationRef.isReady() ? navigationRef.getRootState() : undefined;
  return (state?.routes ?? []) as { name: RootRouteName }[];
}
