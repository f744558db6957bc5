/** Stored in the settings and read by both apps: the values never change. */
export const ONBOARDING_STEP_MAP = {
  START_DICTATE: 1,
  DICTATE: 2,
  START_EDIT: 3,
  EDIT_DICTATION: 4,
  EDIT_SELECTED: 5,
  START_TRANSLATE: 6,
  SET_TRANSLATE_LANGUAGE: 7,
  TRANSLATE: 8,
  FINISH: 9,
} as const;

export type OnboardingStep = (typeof ONBOARDING_STEP_MAP)[keyof typeof ONBOARDING_STEP_MAP];

/** The two people in every sample of the onboarding. */
export const ONBOARDING_SAMPLE_NAMES = { to: "Nora", from: "Elias" } as const;

const SHOPPING_LIST = `Hi ${ONBOARDING_SAMPLE_NAMES.to},

Here's my shopping list:
1. Bananas
2. Oat milk
3. Dark chocolate

Thanks,
${ONBOARDING_SAMPLE_NAMES.from}`;

/** What stands in the text box when a step begins that edits by voice. */
export const ONBOARDING_INPUT_VALUE_MAP = {
  EDIT_DICTATION: SHOPPING_LIST,
  EDIT_SELECTED: SHOPPING_LIST,
} as const;
