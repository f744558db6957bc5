export interface MainAppState {
  /** Time at which the main app stored this state, in milliseconds since 1970. */
  timestamp: number;
  /** The main app's React Native `AppState`, such as "active" or "background". */
  status: string;
  isPIPActive: boolean;
}
