import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface StoreReviewModuleSpec extends TurboModule {
  isAvailable(): Promise<boolean>;
  /** Shows the system's dialog for rating the app, and resolves when it closes. */
  request(): Promise<boolean>;
}

/** Only the main app needs this module, so it may be null in the keyboard. */
export const StoreReviewModule =
  TurboModuleRegistry.get<StoreReviewModuleSpec>("StoreReviewModule");
