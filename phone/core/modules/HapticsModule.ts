import type {
  HapticPattern,
  HapticsModuleSpec,
} from "../../../src/foundation/native/HapticsModule";
import type { Phone } from "../Phone";

export class HapticsModule implements HapticsModuleSpec {
  constructor(private readonly phone: Phone) {}

  async play(pattern: HapticPattern) {
    this.phone.vibrate(pattern);
  }
}
