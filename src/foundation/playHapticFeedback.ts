import { HapticsModule } from "./native/HapticsModule";

/** Triggers a short, light vibration in the main app. Errors are ignored. */
export function playHapticFeedback(): void {
  HapticsModule.play("impactLight").catch(() => {});
}
