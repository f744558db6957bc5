import { AppRegistry } from "react-native";
import { KeyboardApp } from "./KeyboardApp";
import { startRuntime } from "./startup/startRuntime";

globalThis.__IS_KEYBOARD__ = true;
startRuntime();
AppRegistry.registerComponent("keyboard", () => KeyboardApp);
