import { AccessibilityInfo } from "react-native";
import { create } from "zustand";
import { IS_ANDROID } from "../platformConstants";
import { fireAndForget } from "../tasks/fireAndForget";

interface AccessibilityState {
  /** Whether the user explores the screen by touch, for example with TalkBack. */
  isScreenReaderOn: boolean;
  /**
   * Whether an accessibility service reads and presses controls, such as TalkBack, Switch Access or
   * Voice Access.
   */
  isAccessibilityServiceOn: boolean;
  /** Whether "Remove animations" is on. */
  isMotionReduced: boolean;
}

/** Android's accessibility settings. All are off until Android has reported them. */
export const useAccessibilityState = create<AccessibilityState>()(() => ({
  isScreenReaderOn: false,
  isAccessibilityServiceOn: false,
  isMotionReduced: false,
}));

function subscribeToSetting(
  key: keyof AccessibilityState,
  eventName: string,
  currentValue: Promise<boolean>,
): void {
  const update = (isOn: boolean) => useAccessibilityState.setState({ [key]: isOn });
  // React Native's types leave out Android's own events.
  AccessibilityInfo.addEventListener(eventName as "screenReaderChanged", update);
  fireAndForget(currentValue.then(update));
}

subscribeToSetting(
  "isScreenReaderOn",
  "screenReaderChanged",
  AccessibilityInfo.isScreenReaderEnabled(),
);
subscribeToSetting(
  "isMotionReduced",
  "reduceMotionChanged",
  AccessibilityInfo.isReduceMotionEnabled(),
);
if (IS_ANDROID) {
  subscribeToSetting(
    "isAccessibilityServiceOn",
    "accessibilityServiceChanged",
    AccessibilityInfo.isAccessibilityServiceEnabled(),
  );
}
