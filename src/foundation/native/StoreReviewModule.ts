import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface StoreReviewModuleSpec extends TurboModule {
  isAvailable(): Promise<boolean>;
  /** Shows the system's rating dialog; resolves when it closes. */
  request(): Promise<boolean>;
}

/** Only the main app has it. */
export const StoreReviewModule =
  TurboModuleRegistry.get<StoreReviewModuleSpec>("StoreReviewModule");
