/**
 * Sample texts for the onboarding, by language tag and text name. The separator in the tags is "-"
 * or "_".
 */
export type OnboardingSampleConfig = Record<string, Record<string, string>>;
