import type { PhoneInBrowser } from "./PhoneInBrowser";

/**
 * Returns the width of the main app's content. While a page is closing, it can be slightly larger
 * than the screen.
 */
export const getContentWidth = (phone: PhoneInBrowser): Promise<number> =>
  phone.mainApp.locator("html").evaluate((htmlElement) => htmlElement.scrollWidth);
