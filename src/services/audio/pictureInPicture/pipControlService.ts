import { EventEmitter } from "../../../foundation/EventEmitter";
import { PIPControlStatusEnum } from "../../../foundation/native/stored/microphoneEnums";

const { IDLE, READY, ACTIVE } = PIPControlStatusEnum;

export interface PIPControlState {
  status: PIPControlStatusEnum;
}

interface PIPControlEvents {
  onStateChange: [state: PIPControlState];
  /** The user has tapped the picture-in-picture window to return to the app. */
  onRestoreRequested: [];
}

/**
 * Controls the picture-in-picture window that keeps the main app running on iOS, so that the
 * keyboard can start a recording. There is no native implementation yet: this class only stores the
 * state that the window should have.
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
   * Call this when the main app returns to the foreground. So far, it only emits the stored state.
   * A native implementation must read the window's actual state first, because the user may have
   * closed the window in the meantime.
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
