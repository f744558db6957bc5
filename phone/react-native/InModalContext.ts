import { createContext } from "react";

export const InModalContext = createContext(false);
