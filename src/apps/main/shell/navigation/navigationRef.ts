import { createNavigationContainerRef } from "@react-navigation/native";
import type { RootStackParams } from "./RootStackParams";

/**
 * Lets code outside React components navigate. Not ready until the first screen has been rendered.
 */
export const navigationRef = createNavigationContainerRef<RootStackParams>();
