import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface AppLaunchInfo {
  launchType: string;
  /** "icon" if the user has opened the app from the home screen, otherwise "link". */
  launchReason: string;
  /**
   * Null if the user returns to the app from the recent apps. React Native still reports the old
   * link then, and a sign-in link must not work twice. On Android, the activity then has a
   * `savedInstanceState` or the flag `FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY`.
   */
  launchURL: string | null;
  launchTimestamp: number;
}

export interface AppLaunchModuleSpec extends TurboModule {
  getLaunchInfo(): Promise<NativeResult<{ info?: AppLaunchInfo }>>;
}

export interface AppLaunchEvents {
  /** Sent once per start of the main app, when the app becomes visible to the user. */
  launchStatusConfirmed: Record<string, never>;
}

/** Null if the device doesn't have this module. */
export const AppLaunchModule = TurboModuleRegistry.get<AppLaunchModuleSpec>("AppLaunchModule");
