import { goTo, openPages } from "./goTo";
import { navigationRef } from "./navigationRef";

/** The first page stays where it is. */
export function replaceTopPage(name: "SwipeBack" | "SpotlightGuide" | "JumpGuide"): void {
  const kept = openPages().slice(0, -1);
  if (kept.length === 0) {
    goTo({ name });
    return;
  }
  navigationRef.reset({ index: kept.length, routes: [...kept, { name }] });
}
