import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface AppLaunchInfo {
  launchType: string;
  /** "icon" if the user opened the app from the home screen, otherwise "link". */
  launchReason: string;
  /**
   * The link that opened the app. Must be null if the user returned to the app from the list of
   * recent apps: React Native still reports the old link in that case, and a sign-in link must not
   * be used twice. On Android, the activity then has a `savedInstanceState` or the flag
   * `FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY`.
   */
  launchURL: string | null;
  launchTimestamp: number;
}

export interface AppLaunchModuleSpec extends TurboModule {
  getLaunchInfo(): Promise<NativeResult<{ info?: AppLaunchInfo }>>;
}

export interface AppLaunchEvents {
  /** Sent once per launch of the main app, when the app becomes visible. */
  launchStatusConfirmed: Record<string, never>;
}

/** Null if this native module is missing. */
export const AppLaunchModule = TurboModuleRegistry.get<AppLaunchModuleSpec>("AppLaunchModule");
