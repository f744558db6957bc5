import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface PictureInPictureModuleSpec extends TurboModule {
  isSupported(): Promise<boolean>;
  /**
   * Puts the main app into picture-in-picture mode with this aspect ratio. Resolves when the app is
   * in this mode, even if `VideoView` has started it.
   */
  enterPictureInPictureMode(width: number, height: number): Promise<void>;
  /** Starts picture-in-picture mode with the system's default aspect ratio. */
  enterPictureInPicture(): Promise<void>;
}

/** Null if this native module is missing. */
export const PictureInPictureModule =
  TurboModuleRegistry.get<PictureInPictureModuleSpec>("PictureInPictureModule");
