/**
 * Settings from the main app's debug screen. The keyboard reads them each time it appears, except
 * in production builds.
 */
export interface AppDebugSettings {
  showMemoryHUD?: boolean;
  /** Whether to mark suggestions that come from the server. */
  showCandidateSourceIndicator?: boolean;
}
