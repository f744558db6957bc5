import { Dimensions } from "react-native";
import { IS_ANDROID } from "./platformConstants";

const { width, height } = Dimensions.get("window");

export const SCREEN_WIDTH = width;
export const SCREEN_HEIGHT = height;

/**
 * Scale factor for sizes that were designed for a screen width of 375 points. Shrinks them on
 * narrower screens, but doesn't enlarge them on wider ones.
 */
export const SCREEN_WIDTH_SCALE = Math.min(width / 375, 1);

/** On Android, the native keyboard service sets the height, and the keyboard fills it. */
export const KEYBOARD_HEIGHT = IS_ANDROID ? "100%" : 264;
