import { AppRegistry } from "react-native";
import { KeyboardApp } from "./KeyboardApp";

AppRegistry.registerComponent("keyboard", () => KeyboardApp);
