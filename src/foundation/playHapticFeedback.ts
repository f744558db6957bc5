import { HapticsModule } from "./native/HapticsModule";

/** A light tap that one can feel, in the main app. Nobody waits for it. */
export function playHapticFeedback(): void {
  HapticsModule.play("impactLight").catch(() => {});
}
