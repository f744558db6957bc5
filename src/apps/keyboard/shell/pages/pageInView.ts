import { createContext, useContext } from "react";

/**
 * False in a page that is outside the screen. Such a page must ignore touches, and must measure its
 * views again when it becomes visible.
 */
export const PageInViewContext = createContext(true);

export const useIsPageInView = () => useContext(PageInViewContext);
