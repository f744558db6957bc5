import { navigationRef } from "./navigationRef";
import type { RootRoute, RootStackParams } from "./RootStackParams";

/** A page, and what it is told. */
export type NavigationOptions = {
  [Name in RootRoute]: { name: Name; params?: RootStackParams[Name] };
}[RootRoute];

/** Back to that page where it is open, else on to it. */
export function goTo({ name, params }: NavigationOptions): void {
  // React Navigation leaves out what it was given before, and a link's target is always the same object.
  const told = params && { ...params };
  navigationRef.navigate(...([name, told, { pop: true }] as never));
}

/** The first one lies at the bottom. */
export function openPages(): { name: RootRoute }[] {
  const state = navigationRef.isReady() ? navigationRef.getRootState() : undefined;
  return (state?.routes ?? []) as { name: RootRoute }[];
}
