import { createNavigationContainerRef } from "@react-navigation/native";
import type { RootStackParams } from "./RootStackParams";

/** Moves the pages from code outside of them. Empty until the first page is there. */
export const navigationRef = createNavigationContainerRef<RootStackParams>();
