import type { PhoneInBrowser } from "./PhoneInBrowser";

/** How far the main app's content reaches; a page on its way out may reach a little too far. */
export const widest = (phone: PhoneInBrowser): Promise<number> =>
  phone.main.locator("html").evaluate((page) => page.scrollWidth);
