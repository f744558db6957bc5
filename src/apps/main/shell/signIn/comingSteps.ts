/**
 * What signing in and out will also do, already in its place. Whoever builds one
 * of these puts the real one where this one is imported.
 */

/** The sentences that newcomers try. */
export const refreshOnboardingSample = async (): Promise<void> => {};
