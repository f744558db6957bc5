import { HapticsModule } from "./native/HapticsModule";

/** Plays a short, light vibration in the main app, without waiting for the result. */
export function playHapticFeedback(): void {
  HapticsModule.play("impactLight").catch(() => {});
}
