import { getOpenPages, navigateTo } from "./navigateTo";
import { navigationRef } from "./navigationRef";

/**
 * Replaces the page on top of the stack. If only one page is open, it stays, and the new one opens
 * over it.
 */
export function replaceTopPage(name: "SwipeBack" | "SpotlightGuide" | "JumpGuide"): void {
  const remainingPages = getOpenPages().slice(0, -1);
  if (remainingPages.length === 0) {
    navigateTo({ name });
    return;
  }
  navigationRef.reset({ index: remainingPages.length, routes: [...remainingPages, { name }] });
}
