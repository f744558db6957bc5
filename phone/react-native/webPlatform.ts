/**
 * The module "react-native" for libraries that have their own browser code. They need the platform
 * "web", because on "android" they would look for native code.
 */

export { Platform } from "react-native-web";
export * from "./index";
