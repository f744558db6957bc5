import { createInstance } from "i18next";
import { useMemo, useSyncExternalStore } from "react";

/** This app's texts. Both apps can live in one process, so neither may use the shared instance. */
export const i18n = createInstance();

/** Values by the names of their placeholders, and what the lookup itself can be told. */
export interface TranslationOptions {
  [PLACEHOLDER: string]: string | number | undefined;
  /** For a key that no table holds; without it the key itself comes back. */
  defaultValue?: string;
  /** Another language than the current one. */
  lng?: string;
}

type Translate = (key: string, options?: TranslationOptions) => string;

export const t: Translate = (key, options) => i18n.t(key, options);

/** Looks texts up for a component, which is drawn anew when the language changes. */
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
