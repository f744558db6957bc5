import { createContext, useContext } from "react";

const MenuCloseContext = createContext(() => {});

/** Lets an item close the menu that it stands in. */
export const MenuCloseProvider = MenuCloseContext.Provider;
export const useCloseMenu = () => useContext(MenuCloseContext);
