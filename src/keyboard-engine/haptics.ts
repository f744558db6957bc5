import { HapticsModule } from "../foundation/native/HapticsModule";
import { useSharedLocalSettingsState } from "../foundation/state/sharedLocalSettings";

/** Plays haptic feedback for a tap. Ignores errors, because the feedback isn't essential. */
export function triggerKeyboardHaptic(): void {
  HapticsModule.play("keyboardTap").catch(() => {});
}

/** Plays haptic feedback for keys and candidates, unless the user has turned it off. */
export function triggerInputMethodHaptic(): void {
  if (useSharedLocalSettingsState.getState().enableInputMethodHaptics) triggerKeyboardHaptic();
}
