import { type TurboModule, TurboModuleRegistry } from "react-native";

/** "keyboardTap" for the keyboard's keys and controls, "impactLight" in the main app. */
export type HapticPattern = "keyboardTap" | "impactLight";

export interface HapticsModuleSpec extends TurboModule {
  play(pattern: HapticPattern): Promise<void>;
}

export const HapticsModule = TurboModuleRegistry.getEnforcing<HapticsModuleSpec>("HapticsModule");
