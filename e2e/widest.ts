import type { PhoneInBrowser } from "./PhoneInBrowser";

/** How far the main app's content reaches. */
export const widest = (phone: PhoneInBrowser): Promise<number> =>
  phone.main.locator("html").evaluate((page) => page.scrollWidth);
