import type { PictureInPictureModuleSpec } from "../../../src/foundation/native/PictureInPictureModule";
import type { Phone } from "../Phone";

export class PictureInPictureModule implements PictureInPictureModuleSpec {
  constructor(private readonly phone: Phone) {}

  async isSupported() {
    return true;
  }

  async enterPictureInPictureMode(width: number, height: number) {
    this.phone.main.enterPictureInPicture(width / height);
  }

  async enterPictureInPicture() {
    this.phone.main.enterPictureInPicture(3 / 4);
  }
}
