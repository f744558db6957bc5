import { AccessibilityInfo } from "react-native";
import { create } from "zustand";
import { IS_ANDROID } from "../platformConstants";
import { fireAndForget } from "../tasks/fireAndForget";

interface AccessibilityState {
  /**
   * Whether a screen reader such as TalkBack is on, so that the user explores the screen by touch.
   */
  isScreenReaderOn: boolean;
  /**
   * Whether any service that reads the screen or presses controls is on, such as TalkBack, Switch
   * Access or Voice Access.
   */
  isAccessibilityServiceOn: boolean;
  /** Whether "Remove animations" is on in Android's settings. */
  isMotionReduced: boolean;
}

/** Android's accessibility settings. All values are false until Android has reported them. */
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
  // React Native's types don't declare the Android-only events.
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
