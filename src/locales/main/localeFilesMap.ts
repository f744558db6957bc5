import { loadersByTag } from "../../i18n/loadersByTag";

/** A table dropped into this folder under its tag is found by itself. */
export const MAIN_LOCALE_FILES_MAP = loadersByTag(
  import.meta.glob("./*.json", { eager: true, import: "default" }),
);
