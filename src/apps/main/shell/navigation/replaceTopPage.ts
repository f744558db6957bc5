import { getOpenPages, navigateTo } from "./navigateTo";
import { navigationRef } from "./navigationRef";

/** The first page stays where it is. */
export function replaceTopPage(name: "SwipeBack" | "SpotlightGuide" | "JumpGuide"): void {
  const remainingPages = getOpenPages().slice(0, -1);
  if (remainingPages.length === 0) {
    navigateTo({ name });
    return;
  }
  navigationRef.reset({ index: remainingPages.length, routes: [...remainingPages, { name }] });
}
