import { createContext, useContext } from "react";

/**
 * False while a page lies beside the screen. Such a page answers no touch, and
 * what it has measured there is to be measured again when it comes into view.
 */
export const PageInViewContext = createContext(true);

export const useIsPageInView = () => useContext(PageInViewContext);
