export interface MainAppState {
  /** When the main app wrote it. */
  timestamp: number;
  /** The main app's state as the phone reports it: "active", "background" … */
  status: string;
  isPIPActive: boolean;
}
