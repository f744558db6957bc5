/**
 * Settings of the main app's debug page. Except in production builds, the keyboard reads them each
 * time it appears.
 */
export interface AppDebugSettings {
  showMemoryHUD?: boolean;
  /** Marks the candidates that come from the server. */
  showCandidateSourceIndicator?: boolean;
}
