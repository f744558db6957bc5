/**
 * What the main app will also start, already in its place in the order. Whoever
 * builds one of these puts the real one where this one is imported.
 */

/** Where the app was installed from. */
export const useInitAdjust = () => {};
/** Signs out when the server ends the session. */
export const useInitAuthInfo = () => {};
export const useInitUserSettings = () => {};
export const useInitClientSettings = () => {};
/** What the server switches on and off. */
export const useInitFuncControlInfo = (_refresh: boolean) => {};
export const useInitInAppReview = () => {};
/** Audio that stays ready for the keyboard. */
export const useInitKeepActive = () => {};
export const useInitPIPControl = () => {};
export const useInitAutoCloseAudio = () => {};
/** The sentences that newcomers try. */
export const useInitOnboardingSample = () => {};
