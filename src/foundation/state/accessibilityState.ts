import { AccessibilityInfo } from "react-native";
import { create } from "zustand";
import { IS_ANDROID } from "../platformConstants";
import { fireAndForget } from "../tasks/fireAndForget";

interface AccessibilityState {
  /** The user explores the screen by touch, as with TalkBack. */
  isScreenReaderOn: boolean;
  /** Some service reads and presses controls: TalkBack, Switch Access, Voice Access … */
  isServiceOn: boolean;
  /** "Remove animations" is on. */
  isMotionReduced: boolean;
}

/** Android's accessibility settings. All are off until Android has reported them. */
export const useAccessibilityState = create<AccessibilityState>()(() => ({
  isScreenReaderOn: false,
  isServiceOn: false,
  isMotionReduced: false,
}));

function follow(name: keyof AccessibilityState, event: string, current: Promise<boolean>): void {
  const update = (isOn: boolean) => useAccessibilityState.setState({ [name]: isOn });
  // React Native's types leave out Android's own events.
  AccessibilityInfo.addEventListener(event as "screenReaderChanged", update);
  fireAndForget(current.then(update));
}

follow("isScreenReaderOn", "screenReaderChanged", AccessibilityInfo.isScreenReaderEnabled());
follow("isMotionReduced", "reduceMotionChanged", AccessibilityInfo.isReduceMotionEnabled());
if (IS_ANDROID) {
  follow(
    "isServiceOn",
    "accessibilityServiceChanged",
    AccessibilityInfo.isAccessibilityServiceEnabled(),
  );
}
