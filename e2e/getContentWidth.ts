import type { PhoneInBrowser } from "./PhoneInBrowser";

/** How far the main app's content reaches; a page on its way out may reach a little too far. */
export const getContentWidth = (phone: PhoneInBrowser): Promise<number> =>
  phone.mainApp.locator("html").evaluate((htmlElement) => htmlElement.scrollWidth);
