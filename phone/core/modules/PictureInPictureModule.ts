import type { PictureInPictureModuleSpec } from "../../../src/foundation/native/PictureInPictureModule";
import type { Phone } from "../Phone";

export class PictureInPictureModule implements PictureInPictureModuleSpec {
  constructor(private readonly phone: Phone) {}

  async isSupported() {
    return true;
  }

  async enterPictureInPictureMode(width: number, height: number) {
    this.phone.main.makeSmall(width / height);
  }

  async enterPictureInPicture() {
    this.phone.main.makeSmall(3 / 4);
  }
}
