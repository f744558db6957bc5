import { type TurboModule, TurboModuleRegistry } from "react-native";

export interface PictureInPictureModuleSpec extends TurboModule {
  isSupported(): Promise<boolean>;
  /**
   * Draws the main app small, in this ratio, over what is in front. Resolves once that is so, also
   * if `VideoView` has done it.
   */
  enterPictureInPictureMode(width: number, height: number): Promise<void>;
  /** The same in the system's own ratio. */
  enterPictureInPicture(): Promise<void>;
}

/** Some phones lack it. */
export const PictureInPictureModule =
  TurboModuleRegistry.get<PictureInPictureModuleSpec>("PictureInPictureModule");
