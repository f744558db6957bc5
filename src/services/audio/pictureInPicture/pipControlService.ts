import { EventEmitter } from "../../../foundation/EventEmitter";
import { PIPControlStatusEnum } from "../../../foundation/native/stored/microphoneEnums";

const { IDLE, READY, ACTIVE } = PIPControlStatusEnum;

export interface PIPControlState {
  status: PIPControlStatusEnum;
}

interface PIPControlEvents {
  onStateChange: [state: PIPControlState];
  /** The user has tapped the window to return to the app. */
  onRestoreRequested: [];
}

/**
 * Controls the picture-in-picture window that keeps the main app running on iOS, so that the
 * keyboard can start a recording. There is no native implementation yet: the service only stores
 * the state that the window should have.
 */
export class PIPControlService extends EventEmitter<PIPControlEvents> {
  #status = IDLE;

  get state(): PIPControlState {
    return { status: this.#status };
  }

  async setup(): Promise<void> {
    if (this.#status === IDLE) this.#setStatus(READY);
  }

  async cleanup(): Promise<void> {
    if (this.#status !== IDLE) this.#setStatus(IDLE);
  }

  async enterPictureInPicture(): Promise<void> {
    if (this.#status === READY) this.#setStatus(ACTIVE);
  }

  async exitPictureInPicture(): Promise<void> {
    if (this.#status === ACTIVE) this.#setStatus(READY);
  }

  /**
   * Emits the state when the main app returns to the foreground. A native implementation has to
   * read the window's real state first, because the user may have closed the window while the app
   * was suspended.
   */
  async syncStatus(): Promise<void> {
    this.emit("onStateChange", this.state);
  }

  #setStatus(status: PIPControlStatusEnum): void {
    this.#status = status;
    this.emit("onStateChange", this.state);
  }
}

export const pipControlService = new PIPControlService();
