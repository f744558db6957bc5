/**
 * The module "react-native" for libraries with their own browser code. With the platform "android",
 * they would look for native code that does not exist here.
 */

export { Platform } from "react-native-web";
export * from "./index";
