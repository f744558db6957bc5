import { type TurboModule, TurboModuleRegistry } from "react-native";
import type { NativeResult } from "./NativeResult";

export interface AppLaunchInfo {
  launchType: string;
  /** "icon" from the home screen, else "link". */
  launchReason: string;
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
