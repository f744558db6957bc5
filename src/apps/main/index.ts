// Must be the first import: it adds `crypto.getRandomValues`, which React Native lacks and which
// other modules may call as soon as they are loaded.
import "react-native-get-random-values";
import { AppRegistry } from "react-native";
import { FloatingApp } from "./shell/FloatingApp";
import { MainApp } from "./shell/MainApp";
import { startRuntime } from "./shell/startup/startRuntime";

globalThis.__IS_MAIN__ = true;
startRuntime();
AppRegistry.registerComponent("talvoran", () => MainApp);
AppRegistry.registerComponent("floating", () => FloatingApp);
