export interface MainAppState {
  /** When the main app stored this state, in milliseconds since 1970. */
  timestamp: number;
  /** The main app's `AppState` in React Native, such as "active" or "background". */
  status: string;
  isPIPActive: boolean;
}
