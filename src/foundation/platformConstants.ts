import { Dimensions, PixelRatio, Platform } from "react-native";
import { DeviceInfoModule } from "./native/DeviceInfoModule";

// The window size is read only once, so these constants don't change when the user rotates the
// device.
const { width, height } = Dimensions.get("window");
const osMajorVersion = Number.parseInt(String(Platform.Version), 10);

export const IS_IOS = Platform.OS === "ios";
export const IS_ANDROID = Platform.OS === "android";
/** This platform's name on the server, and in records that contain data for both platforms. */
export const PLATFORM = IS_IOS ? "ios" : "android";
export const IS_IOS_26 = IS_IOS && osMajorVersion >= 26;

export const DEVICE_BRAND = DeviceInfoModule.getConstants().brand;
export const IS_GOOGLE_DEVICE = IS_ANDROID && DEVICE_BRAND === "google";
export const IS_SAMSUNG_DEVICE = IS_ANDROID && DEVICE_BRAND === "samsung";
export const IS_MOTOROLA_DEVICE = IS_ANDROID && DEVICE_BRAND === "motorola";

const isMobilePlatform = IS_ANDROID || IS_IOS;
const maxStandardScreenHeight = IS_ANDROID ? 924 : 896;

export const IS_NARROW_SCREEN = width < 325;
/** Whether there is little room above the keyboard. */
export const IS_SHORT_SCREEN = isMobilePlatform && height < 700;
export const IS_SMALL_SCREEN = isMobilePlatform && height <= 812;
export const IS_STANDARD_SCREEN =
  isMobilePlatform && height > 812 && height <= maxStandardScreenHeight;
export const IS_LARGE_SCREEN = isMobilePlatform && height > maxStandardScreenHeight;
/** Whether the user has probably selected a larger display size in Android's settings. */
export const IS_ZOOMED_SCREEN = IS_ANDROID && PixelRatio.get() >= 3 && height <= 800;

/**
 * Below these widths, the keyboard uses its narrow and small layouts. Compare them with the
 * keyboard's own width, which may differ from the window's.
 */
export const KEYBOARD_NARROW_LAYOUT_MAX_WIDTH = 325;
export const KEYBOARD_SMALL_LAYOUT_MAX_WIDTH = 380;

export const isNarrowLayoutWidth = (layoutWidth: number): boolean =>
  layoutWidth < KEYBOARD_NARROW_LAYOUT_MAX_WIDTH;

export const isSmallLayoutWidth = (layoutWidth: number): boolean =>
  layoutWidth < KEYBOARD_SMALL_LAYOUT_MAX_WIDTH;
