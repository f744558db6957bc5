import { AppRegistry } from "react-native";
import { initI18n } from "../../i18n/initI18n";
import { MAIN_LOCALE_FILES_MAP } from "../../locales/main/localeFilesMap";
import { FloatingApp } from "./FloatingApp";
import { MainApp } from "./MainApp";

globalThis.__IS_MAIN__ = true;
initI18n(MAIN_LOCALE_FILES_MAP, "main");
AppRegistry.registerComponent("talvoran", () => MainApp);
AppRegistry.registerComponent("floating", () => FloatingApp);
