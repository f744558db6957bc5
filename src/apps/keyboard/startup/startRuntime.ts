import { I18nManager, LogBox } from "react-native";
import { startErrorReporting } from "../../../foundation/errorReporting";
import { sharedStorageService } from "../../../foundation/storage/sharedStorageService";
import { runBeside } from "../../../foundation/tasks/runBeside";
import { initI18n } from "../../../i18n/initI18n";
import { KEYBOARD_LOCALE_FILES_MAP } from "../../../locales/keyboard/localeFilesMap";
import { forgetTextAround } from "../../../services/voice/keyboardInputContext";
import { prepareFirstPicture } from "./firstPicture";
import { followPerson } from "./followPerson";

/** Once, when the keyboard's scripts load; the first showing may be long after. */
export function startRuntime(): void {
  LogBox.ignoreLogs(["AbortError"]);
  startErrorReporting();
  // The phone reads while the rest starts.
  runBeside(prepareFirstPicture());
  // Keys have their places, whatever the language is.
  I18nManager.allowRTL(false);
  I18nManager.forceRTL(false);
  I18nManager.swapLeftAndRightInRTL?.(false);
  initI18n(KEYBOARD_LOCALE_FILES_MAP, "keyboard");
  followPerson();
  // Left behind by earlier versions.
  runBeside(sharedStorageService.remove("trackedTranscriptState"));
  // Left behind by a keyboard that was killed while a recording started.
  runBeside(forgetTextAround());
}
