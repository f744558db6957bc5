import { EventEmitter } from "../../../foundation/EventEmitter";
import { PIPControlStatusEnum } from "../../../foundation/native/stored/microphoneEnums";

const { IDLE, READY, ACTIVE } = PIPControlStatusEnum;

export interface PIPControlState {
  status: PIPControlStatusEnum;
}

interface PIPControlEvents {
  onStateChange: [state: PIPControlState];
  /** A touch on the window asks for the app behind it. */
  onRestoreRequested: [];
}

/**
 * Keeps the app ready for the microphone by a small window, on phones that need
 * that. No phone has a native side for it yet: the window is only told of here.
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

  /** The person may have closed the window while the app could not hear of it. */
  async syncStatus(): Promise<void> {
    this.emit("onStateChange", this.state);
  }

  #setStatus(status: PIPControlStatusEnum): void {
    this.#status = status;
    this.emit("onStateChange", this.state);
  }
}

export const pipControlService = new PIPControlService();
