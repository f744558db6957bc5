import { Dimensions } from "react-native";
import { IS_ANDROID } from "./platformConstants";

const { width, height } = Dimensions.get("window");

export const SCREEN_WIDTH = width;
export const SCREEN_HEIGHT = height;

/**
 * Scales sizes that were designed for a width of 375 points. They shrink on narrower screens, but
 * don't grow on wider ones.
 */
export const SCREEN_WIDTH_SCALE = Math.min(width / 375, 1);

/** On Android, the keyboard fills the window that the system has created for it. */
export const KEYBOARD_HEIGHT = IS_ANDROID ? "100%" : 264;
