import { AppRegistry } from "react-native";
import { initI18n } from "../../i18n/initI18n";
import { KEYBOARD_LOCALE_FILES_MAP } from "../../locales/keyboard/localeFilesMap";
import { KeyboardApp } from "./KeyboardApp";

globalThis.__IS_KEYBOARD__ = true;
initI18n(KEYBOARD_LOCALE_FILES_MAP, "keyboard");
AppRegistry.registerComponent("keyboard", () => KeyboardApp);
