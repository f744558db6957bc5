import { createContext, useContext } from "react";

/**
 * Whether the surrounding page is visible. Off-screen pages must ignore touches, and measure their
 * views again when they become visible.
 */
export const PageInViewContext = createContext(true);

export const useIsPageInView = () => useContext(PageInViewContext);
