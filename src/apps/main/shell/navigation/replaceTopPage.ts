import { getOpenPages, navigateTo } from "./navigateTo";
import { navigationRef } from "./navigationRef";

/**
 * Replaces the top screen of the stack. If only one screen is open, opens the new one on top of it
 * instead.
 */
export function replaceTopPage(name: "SwipeBack" | "SpotlightGuide" | "JumpGuide"): void {
  const remainingPages = getOpenPages().slice(0, -1);
  if (remainingPages.length === 0) {
    navigateTo({ name });
    return;
  }
  navigationRef.reset({ index: remainingPages.length, routes: [...remainingPages, { name }] });
}
