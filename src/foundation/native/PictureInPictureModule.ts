import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface PictureInPictureModuleSpec extends TurboModule {
  isSupported(): Promise<boolean>;
  /**
   * Shows the main app in picture-in-picture mode, with this aspect ratio. Resolves when the app is
   * in that mode, even if `VideoView` has started it.
   */
  enterPictureInPictureMode(width: number, height: number): Promise<void>;
  /** Starts picture-in-picture mode with the system's default aspect ratio. */
  enterPictureInPicture(): Promise<void>;
}

/** Null if the device doesn't have this module. */
export const PictureInPictureModule =
  TurboModuleRegistry.get<PictureInPictureModuleSpec>("PictureInPictureModule");
