import { startErrorReporting } from "../../../../foundation/errorReporting";
import { initI18n } from "../../../../i18n/initI18n";
import { MAIN_LOCALE_FILES_MAP } from "../../../../locales/main/localeFilesMap";

/** Runs once when the main app's JavaScript loads, not each time its window opens. */
export function startRuntime(): void {
  startErrorReporting();
  initI18n(MAIN_LOCALE_FILES_MAP, "main");
}
