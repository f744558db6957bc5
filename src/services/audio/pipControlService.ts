import { EventEmitter } from "../../foundation/EventEmitter";
import { PIPControlStatusEnum } from "../../foundation/native/stored/microphoneEnums";

export interface PIPControlState {
  status: PIPControlStatusEnum;
}

/** Keeps the app ready for the microphone by a small window, on phones that need that. */
export class PIPControlService extends EventEmitter<{ onStateChange: [state: PIPControlState] }> {
  #status = PIPControlStatusEnum.IDLE;

  get state(): PIPControlState {
    return { status: this.#status };
  }

  async setup(): Promise<void> {
    if (this.#status === PIPControlStatusEnum.IDLE) this.#change(PIPControlStatusEnum.READY);
  }

  async cleanup(): Promise<void> {
    if (this.#status !== PIPControlStatusEnum.IDLE) this.#change(PIPControlStatusEnum.IDLE);
  }

  #change(status: PIPControlStatusEnum): void {
    this.#status = status;
    this.emit("onStateChange", this.state);
  }
}

export const pipControlService = new PIPControlService();
