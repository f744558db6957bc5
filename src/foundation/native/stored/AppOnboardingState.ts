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

/** What the user has already learned about the keyboard. A missing flag counts as false. */
export type AppOnboardingProgress = {
  [Flag in (typeof ONBOARDING_PROGRESS_FLAGS)[number]]?: boolean;
};

export interface AppOnboardingState extends AppOnboardingProgress {
  /** Set only while the main app shows its onboarding. */
  currentOnboardingStep?: number;
}
