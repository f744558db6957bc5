import { IS_IOS } from "./platformConstants";

/** Versions of the iOS app that have release notes. */
export enum ReleaseNotesIOSUpdateVersion {
  V_0_2_0 = "0.2.0",
  V_0_3_0 = "0.3.0",
  V_0_4_0 = "0.4.0",
  V_0_5_0 = "0.5.0",
  V_1_0_0 = "1.0.0",
  V_1_2_0 = "1.2.0",
  V_1_5_0 = "1.5.0",
  V_1_6_0 = "1.6.0",
  V_1_7_0 = "1.7.0",
  V_1_9_0 = "1.9.0",
  V_1_10_0 = "1.10.0",
}

export enum ReleaseNotesAndroidUpdateVersion {
  V_0_4_0 = "0.4.0",
  V_0_5_0 = "0.5.0",
  V_1_0_0 = "1.0.0",
  V_1_5_0 = "1.5.0",
  V_1_6_0 = "1.6.0",
  V_1_10_0 = "1.10.0",
}

export const LATEST_RELEASE_NOTES_IOS_VERSION = ReleaseNotesIOSUpdateVersion.V_1_10_0;
export const LATEST_RELEASE_NOTES_ANDROID_VERSION = ReleaseNotesAndroidUpdateVersion.V_1_10_0;
export const LATEST_RELEASE_NOTES_VERSION: string = IS_IOS
  ? LATEST_RELEASE_NOTES_IOS_VERSION
  : LATEST_RELEASE_NOTES_ANDROID_VERSION;
