import { AppRegistry } from "react-native";
import { FloatingApp } from "./FloatingApp";
import { MainApp } from "./MainApp";

AppRegistry.registerComponent("talvoran", () => MainApp);
AppRegistry.registerComponent("floating", () => FloatingApp);
