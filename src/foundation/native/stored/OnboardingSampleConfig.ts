/** Language tags, written with "-" or "_", and under each the texts by their names. */
export type OnboardingSampleConfig = Record<string, Record<string, string>>;
