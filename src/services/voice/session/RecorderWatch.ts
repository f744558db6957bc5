import { MicrophoneRecorderStatusEnum } from "../../../foundation/native/stored/microphoneEnums";
import { microphoneRecorderService } from "../../audio/microphoneRecorderService";

const CHECK_INTERVAL = 1000;
/** The phone reports levels ten times a second: without any for so many checks it does not listen. */
const PATIENCE = 3;

/** Notices that the recorder has stopped by itself, whether or not the phone has said so. */
export class RecorderWatch {
  #timer?: ReturnType<typeof setInterval>;
  #checksInSilence = 0;

  constructor(private readonly onStopped: () => void) {}

  start(): void {
    this.stop();
    this.#checksInSilence = 0;
    this.#timer = setInterval(() => this.#check(), CHECK_INTERVAL);
    // It may have stopped before anybody watched.
    this.#check();
  }

  stop(): void {
    clearInterval(this.#timer);
  }

  /** Levels have come, were they of silence. */
  readonly hear = (): void => {
    this.#checksInSilence = 0;
  };

  #check(): void {
    const { status } = microphoneRecorderService.state;
    const isOpen = status === MicrophoneRecorderStatusEnum.RECORDING;
    if (isOpen && this.#checksInSilence++ < PATIENCE) return;
    this.stop();
    this.onStopped();
  }
}
