import { createContext, useContext } from "react";

export type FabSize = "sm" | "md" | "lg";

const FabSizeContext = createContext<FabSize>("md");

export const FabSizeProvider = FabSizeContext.Provider;
export const useFabSize = () => useContext(FabSizeContext);
