import { I18nManager, LogBox } from "react-native";
import { startErrorReporting } from "../../../foundation/errorReporting";
import { sharedStorageService } from "../../../foundation/storage/sharedStorageService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { initI18n } from "../../../i18n/initI18n";
import { KEYBOARD_LOCALE_FILES_MAP } from "../../../locales/keyboard/localeFilesMap";
import { deleteStoredFieldText } from "../../../services/voice/keyboardInputContext";
import { clearUserDataOnAuthChange } from "./clearUserDataOnAuthChange";
import { prepareFirstRender } from "./firstRender";

/**
 * Initialises the keyboard's process. Called once when the JavaScript loads, possibly long before
 * the keyboard appears.
 */
export function startRuntime(): void {
  LogBox.ignoreLogs(["AbortError"]);
  startErrorReporting();
  // Start reading the storage early, in parallel with everything else.
  fireAndForget(prepareFirstRender());
  // Disable RTL layout. Otherwise, the order of the keys would be reversed for interface languages
  // such as Arabic.
  I18nManager.allowRTL(false);
  I18nManager.forceRTL(false);
  I18nManager.swapLeftAndRightInRTL?.(false);
  initI18n(KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  clearUserDataOnAuthChange();
  // Delete a value that only earlier versions of the keyboard used.
  fireAndForget(sharedStorageService.remove("trackedTranscriptState"));
  // Delete the stored text of a field. It is left over if Android killed the keyboard while a
  // recording was starting.
  fireAndForget(deleteStoredFieldText());
}
