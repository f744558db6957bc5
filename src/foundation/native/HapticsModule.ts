import { type TurboModule, TurboModuleRegistry } from "react-native";

/** The keyboard uses "keyboardTap" for its keys and controls. The main app uses "impactLight". */
export type HapticPattern = "keyboardTap" | "impactLight";

export interface HapticsModuleSpec extends TurboModule {
  play(pattern: HapticPattern): Promise<void>;
}

export const HapticsModule = TurboModuleRegistry.getEnforcing<HapticsModuleSpec>("HapticsModule");
