/** Switches of the main app's staff page; the keyboard reads them when it shows. */
export interface AppDebugSettings {
  showMemoryHUD?: boolean;
  /** Marks the candidates that come from the server. */
  showCandidateSourceIndicator?: boolean;
}
