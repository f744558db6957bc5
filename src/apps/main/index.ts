// Polyfills `crypto.getRandomValues`. Must be the first import, because other modules may call this
// function while they are loading.
import "react-native-get-random-values";
import { AppRegistry } from "react-native";
import { FloatingApp } from "./shell/FloatingApp";
import { MainApp } from "./shell/MainApp";
import { startRuntime } from "./shell/startup/startRuntime";

globalThis.__IS_MAIN__ = true;
startRuntime();
AppRegistry.registerComponent("talvoran", () => MainApp);
AppRegistry.registerComponent("floating", () => FloatingApp);
