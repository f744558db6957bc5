import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface StoreReviewModuleSpec extends TurboModule {
  isAvailable(): Promise<boolean>;
  /** Opens the system's dialog for rating the app. Resolves when the dialog closes. */
  request(): Promise<boolean>;
}

/** Only the main app needs this module, so it may be null in the keyboard. */
export const StoreReviewModule =
  TurboModuleRegistry.get<StoreReviewModuleSpec>("StoreReviewModule");
