import { createInstance } from "i18next";
import { useMemo, useSyncExternalStore } from "react";

/** This app's texts. Both apps can live in one process, so neither may use the shared instance. */
export const i18n = createInstance();

/** Values by the names of their placeholders, and what the lookup itself can be told. */
export interface TextOptions {
  [PLACEHOLDER: string]: string | number | undefined;
  /** For a key that no table holds; without it the key itself comes back. */
  defaultValue?: string;
  /** Another language than the current one. */
  lng?: string;
}

type LookUpText = (key: string, options?: TextOptions) => string;

export const t: LookUpText = (key, options) => i18n.t(key, options);

/** Looks texts up for a component, which is drawn anew when the language changes. */
export function useTranslation(): { t: LookUpText; i18n: typeof i18n } {
  const language = useSyncExternalStore(onLanguageChange, currentLanguage, currentLanguage);
  return useMemo(() => ({ t: i18n.getFixedT(language), i18n }), [language]);
}

const currentLanguage = () => i18n.language;

function onLanguageChange(changed: () => void): () => void {
  i18n.on("languageChanged", changed);
  return () => i18n.off("languageChanged", changed);
}
