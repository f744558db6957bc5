import { createLocaleFilesMap } from "../../i18n/createLocaleFilesMap";

/**
 * Includes all translation files in this folder whose names are tags in `interfaceLanguages.ts`.
 */
export const KEYBOARD_LOCALE_FILES_MAP = createLocaleFilesMap(
  import.meta.glob("./*.json", { eager: true, import: "default" }),
);
