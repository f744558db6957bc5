import { HapticsModule } from "../foundation/native/HapticsModule";
import { useSharedLocalSettingsState } from "../foundation/state/sharedLocalSettings";

/** Plays the haptic feedback of a tap. Failures are ignored, since it is not essential. */
export function triggerKeyboardHaptic(): void {
  HapticsModule.play("keyboardTap").catch(() => {});
}

/** Plays the haptic feedback of keys and candidates, unless the user has turned it off. */
export function triggerInputMethodHaptic(): void {
  if (useSharedLocalSettingsState.getState().enableInputMethodHaptics) triggerKeyboardHaptic();
}
