import { createInstance } from "i18next";
import { useMemo, useSyncExternalStore } from "react";

/**
 * The translations of this app. It has its own i18next instance, because both apps may run in the
 * same process, as in the simulator.
 */
export const i18n = createInstance();

/** Values for the placeholders in a text, and options for the lookup. */
export interface TranslationOptions {
  [PLACEHOLDER: string]: string | number | undefined;
  /**
   * Returned if no translation file contains the key. Without a default, the key itself is
   * returned.
   */
  defaultValue?: string;
  /** Language to use instead of the current one. */
  lng?: string;
}

type Translate = (key: string, options?: TranslationOptions) => string;

export const t: Translate = (key, options) => i18n.t(key, options);

/**
 * Returns the translate function for a component, and re-renders the component when the interface
 * language changes.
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
