import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface AppLaunchInfo {
  launchType: string;
  /** "icon" from the home screen, else "link". */
  launchReason: string;
  /**
   * Null if the user returns to the app from the recent apps: React Native still reports the old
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
  /** Once per start of the main app, when a person sees it. */
  launchStatusConfirmed: Record<string, never>;
}

/** Some phones lack it. */
export const AppLaunchModule = TurboModuleRegistry.get<AppLaunchModuleSpec>("AppLaunchModule");
