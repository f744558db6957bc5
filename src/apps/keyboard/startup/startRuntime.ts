import { I18nManager, LogBox } from "react-native";
import { startErrorReporting } from "../../../foundation/errorReporting";
import { sharedStorageService } from "../../../foundation/storage/sharedStorageService";
import { fireAndForget } from "../../../foundation/tasks/fireAndForget";
import { initI18n } from "../../../i18n/initI18n";
import { KEYBOARD_LOCALE_FILES_MAP } from "../../../locales/keyboard/localeFilesMap";
import { deleteStoredFieldText } from "../../../services/voice/keyboardInputContext";
import { prepareFirstRender } from "./firstRender";
import { resetOnAuthChange } from "./resetOnAuthChange";

/** Once, when the keyboard's scripts load; the first showing may be long after. */
export function startRuntime(): void {
  LogBox.ignoreLogs(["AbortError"]);
  startErrorReporting();
  // The phone reads while the rest starts.
  fireAndForget(prepareFirstRender());
  // Keys have their places, whatever the language is.
  I18nManager.allowRTL(false);
  I18nManager.forceRTL(false);
  I18nManager.swapLeftAndRightInRTL?.(false);
  initI18n(KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  resetOnAuthChange();
  // Left behind by earlier versions.
  fireAndForget(sharedStorageService.remove("trackedTranscriptState"));
  // Left behind by a keyboard that was killed while a recording started.
  fireAndForget(deleteStoredFieldText());
}
