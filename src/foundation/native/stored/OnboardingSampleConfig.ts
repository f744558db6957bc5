/** Sample texts for the onboarding, keyed by language tag (with "-" or "_") and text name. */
export type OnboardingSampleConfig = Record<string, Record<string, string>>;
