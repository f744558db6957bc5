// Must be the first import: React Native has no `crypto.getRandomValues`, and the modules below may
// call it as soon as they load.
import "react-native-get-random-values";
import { AppRegistry } from "react-native";
import { KeyboardApp } from "./KeyboardApp";
import { startRuntime } from "./startup/startRuntime";

globalThis.__IS_KEYBOARD__ = true;
startRuntime();
AppRegistry.registerComponent("keyboard", () => KeyboardApp);
