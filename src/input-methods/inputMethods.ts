import type { KeyboardAppEntry } from "./keyboardSettingsState";

/** What differs between input methods; a missing flag is off. */
export interface InputMethodBehaviors {
  /** The word that is being composed stands in the field itself. */
  showCompositionInline?: boolean;
  /** The toolbar shows the composition only while there are no candidates. */
  compositionCandidateAdaptiveLayout?: boolean;
}

export interface InputMethod {
  id: string;
  locale: string;
  variant: string;
  /** For the page switcher. */
  shortLabel: string;
  behaviors: InputMethodBehaviors;
}

const INPUT_METHODS: InputMethod[] = [
  {
    id: "ime:en-US:qwerty",
    locale: "en-US",
    variant: "qwerty",
    shortLabel: "EN",
    behaviors: { showCompositionInline: true },
  },
];

export function getInputMethodByView(entry: KeyboardAppEntry): InputMethod | undefined {
  if (entry.type !== "ime") return undefined;
  return INPUT_METHODS.find(
    ({ locale, variant }) => locale === entry.locale && variant === entry.input_method,
  );
}
