import { type TurboModule, TurboModuleRegistry } from "react-native";

/** "keyboardTap" for the keys and controls of the keyboard, "impactLight" for the main app. */
export type HapticPattern = "keyboardTap" | "impactLight";

export interface HapticsModuleSpec extends TurboModule {
  play(pattern: HapticPattern): Promise<void>;
}

export const HapticsModule = TurboModuleRegistry.getEnforcing<HapticsModuleSpec>("HapticsModule");
