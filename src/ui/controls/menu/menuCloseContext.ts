import { createContext, useContext } from "react";

const MenuCloseContext = createContext(() => {});

/** Lets a menu item close the menu that contains it. */
export const MenuCloseProvider = MenuCloseContext.Provider;
export const useCloseMenu = () => useContext(MenuCloseContext);
