/**
 * "react-native" for the libraries that bring code of their own for browsers:
 * told "android", they would look for native code that is not there.
 */

export { Platform } from "react-native-web";
export * from "./index";
