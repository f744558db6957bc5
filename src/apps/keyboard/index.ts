// First: whatever loads next may ask for random numbers, which React Native lacks.
import "react-native-get-random-values";
import { AppRegistry } from "react-native";
import { KeyboardApp } from "./KeyboardApp";
import { startRuntime } from "./startup/startRuntime";

globalThis.__IS_KEYBOARD__ = true;
startRuntime();
AppRegistry.registerComponent("keyboard", () => KeyboardApp);
