import { AppRegistry } from "react-native";
import { FloatingApp } from "./FloatingApp";
import { MainApp } from "./MainApp";

globalThis.__IS_MAIN__ = true;
AppRegistry.registerComponent("talvoran", () => MainApp);
AppRegistry.registerComponent("floating", () => FloatingApp);
