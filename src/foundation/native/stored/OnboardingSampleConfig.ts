/**
 * Sample texts for the onboarding by their names, for each language tag. The tags may contain "-"
 * or "_".
 */
export type OnboardingSampleConfig = Record<string, Record<string, string>>;
