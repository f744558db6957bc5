/**
 * What the main app will also start, already in its place in the order. Whoever
 * builds one of these puts the real one where this one is imported.
 */

/** The sentences that newcomers try. */
export const useInitOnboardingSample = () => {};
