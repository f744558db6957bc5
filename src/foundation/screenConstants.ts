import { Dimensions } from "react-native";
import { IS_ANDROID } from "./platformConstants";

const { width, height } = Dimensions.get("window");

export const SCREEN_WIDTH = width;
export const SCREEN_HEIGHT = height;

/** For sizes drawn for a width of 375: they shrink on smaller screens and never grow. */
export const SCREEN_WIDTH_SCALE = Math.min(width / 375, 1);

/** On Android the system gives the keyboard its window, and the keyboard fills it. */
export const KEYBOARD_HEIGHT = IS_ANDROID ? "100%" : 264;
