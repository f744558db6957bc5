import { AppRegistry } from "react-native";
import { KeyboardApp } from "./KeyboardApp";

globalThis.__IS_KEYBOARD__ = true;
AppRegistry.registerComponent("keyboard", () => KeyboardApp);
