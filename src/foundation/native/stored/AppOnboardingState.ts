export const ONBOARDING_PROGRESS_FLAGS = [
  "hasStartDictation",
  "hasStartTranslation",
  "hasStartEditDictation",
  "hasStartEditSelected",
  "hasFinishDictation",
  "hasFinishEditDictation",
  "hasFinishEditSelected",
  "hasFinishTranslation",
  "hasFinishKeyboardSwipeGuide",
  "hasFinishKeyboardSettingsGuide",
] as const;

/**
 * Which features and guides of the keyboard the user has started or completed. A missing flag means
 * false.
 */
export type AppOnboardingProgress = {
  [Flag in (typeof ONBOARDING_PROGRESS_FLAGS)[number]]?: boolean;
};

export interface AppOnboardingState extends AppOnboardingProgress {
  /** Set only while the main app shows its onboarding. */
  currentOnboardingStep?: number;
}
