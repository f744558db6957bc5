import type { PhoneInBrowser } from "./PhoneInBrowser";

/**
 * Returns the width of the main app's content. It exceeds the screen width if something overflows,
 * and briefly while a screen closes.
 */
export const getContentWidth = (phone: PhoneInBrowser): Promise<number> =>
  phone.mainApp.locator("html").evaluate((htmlElement) => htmlElement.scrollWidth);
