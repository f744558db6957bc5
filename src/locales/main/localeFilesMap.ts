import { createLocaleFilesMap } from "../../i18n/createLocaleFilesMap";

/** A table dropped into this folder under its tag is found by itself. */
export const MAIN_LOCALE_FILES_MAP = createLocaleFilesMap(
  import.meta.glob("./*.json", { eager: true, import: "default" }),
);
