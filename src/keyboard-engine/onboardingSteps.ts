/** These values are stored in the settings and read by both apps, so they must never change. */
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

export interface OnboardingStepConfig {
  step: OnboardingStep;
  /**
   * Whether the buttons for the next and previous step skip this step. Its screen is still
   * displayed if a user's stored progress is at this step.
   */
  disabled?: boolean;
}

/** All onboarding steps, in the order in which they are displayed. */
export const ONBOARDING_STEP_CONFIG: readonly OnboardingStepConfig[] = [
  { step: ONBOARDING_STEP_MAP.START_DICTATE },
  { step: ONBOARDING_STEP_MAP.DICTATE },
  { step: ONBOARDING_STEP_MAP.START_EDIT, disabled: true },
  { step: ONBOARDING_STEP_MAP.EDIT_DICTATION, disabled: true },
  { step: ONBOARDING_STEP_MAP.EDIT_SELECTED, disabled: true },
  { step: ONBOARDING_STEP_MAP.START_TRANSLATE },
  { step: ONBOARDING_STEP_MAP.SET_TRANSLATE_LANGUAGE },
  { step: ONBOARDING_STEP_MAP.TRANSLATE },
  { step: ONBOARDING_STEP_MAP.FINISH },
];

/** The steps that users can reach with the buttons for the next and previous step. */
export const ONBOARDING_STEP_LIST: readonly OnboardingStep[] = ONBOARDING_STEP_CONFIG.filter(
  ({ disabled }) => !disabled,
).map(({ step }) => step);

/**
 * Steps in which the user dictates into a text field, so Talvoran's keyboard must be selected and
 * open.
 */
export const ONBOARDING_ENABLE_KEYBOARD_STEPS: readonly OnboardingStep[] = [
  ONBOARDING_STEP_MAP.DICTATE,
  ONBOARDING_STEP_MAP.EDIT_DICTATION,
  ONBOARDING_STEP_MAP.EDIT_SELECTED,
  ONBOARDING_STEP_MAP.TRANSLATE,
];

export const needsKeyboard = (step: number) =>
  ONBOARDING_ENABLE_KEYBOARD_STEPS.includes(step as OnboardingStep);

/** Recipient and sender in the sample texts of the onboarding. */
export const ONBOARDING_SAMPLE_NAMES = { recipient: "Nora", sender: "Elias" } as const;

const SHOPPING_LIST = `Hi ${ONBOARDING_SAMPLE_NAMES.recipient},

Here's my shopping list:
1. Bananas
2. Oat milk
3. Dark chocolate

Thanks,
${ONBOARDING_SAMPLE_NAMES.sender}`;

/** Initial content of the text field in the steps in which users edit text by voice. */
export const ONBOARDING_INPUT_VALUE_MAP = {
  EDIT_DICTATION: SHOPPING_LIST,
  EDIT_SELECTED: SHOPPING_LIST,
} as const;
