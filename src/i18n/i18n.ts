import { createInstance } from "i18next";
import { useMemo, useSyncExternalStore } from "react";

/**
 * The i18next instance of this app. The global instance isn't used, because both apps share it in
 * Node tests, where they run in the same process.
 */
export const i18n = createInstance();

/** Placeholder values and options for a translation. */
export interface TranslationOptions {
  [PLACEHOLDER: string]: string | number | undefined;
  /** Fallback if the translation key is unknown. By default, the key itself is returned. */
  defaultValue?: string;
  /** Language to use instead of the current interface language. */
  lng?: string;
}

type Translate = (key: string, options?: TranslationOptions) => string;

export const t: Translate = (key, options) => i18n.t(key, options);

/**
 * Returns the translate function, and re-renders the component when the interface language changes.
 */
export function useTranslation(): { t: Translate; i18n: typeof i18n } {
  const language = useSyncExternalStore(
    subscribeToLanguage,
    getCurrentLanguage,
    getCurrentLanguage,
  );
  return useMemo(() => ({ t: i18n.getFixedT(language), i18n }), [language]);
}

const getCurrentLanguage = () => i18n.language;

function subscribeToLanguage(onChange: () => void): () => void {
  i18n.on("languageChanged", onChange);
  return () => i18n.off("languageChanged", onChange);
}
