import { HapticsModule } from "../foundation/native/HapticsModule";
import { useSharedLocalSettingsState } from "../foundation/state/sharedLocalSettings";

/** A tap that one can feel. Nobody waits for it, and a phone without it loses nothing. */
export function triggerKeyboardHaptic(): void {
  HapticsModule.play("keyboardTap").catch(() => {});
}

/** The same for keys and candidates, which the user can make silent. */
export function triggerInputMethodHaptic(): void {
  if (useSharedLocalSettingsState.getState().enableInputMethodHaptics) triggerKeyboardHaptic();
}
