import type { ClipboardModuleSpec } from "../../../src/foundation/native/ClipboardModule";
import type { Phone } from "../Phone";

export class ClipboardModule implements ClipboardModuleSpec {
  constructor(private readonly phone: Phone) {}

  async setText(text: string) {
    await this.phone.copyText(text);
  }
}
