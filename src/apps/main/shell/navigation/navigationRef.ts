import { createNavigationContainerRef } from "@react-navigation/native";
import type { RootStackParams } from "./RootStackParams";

/** Navigates from code outside the pages. Not ready until the first page has been rendered. */
export const navigationRef = createNavigationContainerRef<RootStackParams>();
