import { MicrophoneRecorderStatusEnum } from "../../../foundation/native/stored/microphoneEnums";
import { microphoneRecorderService } from "../../audio/microphoneRecorderService";

const CHECK_INTERVAL_MS = 1000;
/** The phone reports levels ten times a second: without any for so many checks it does not listen. */
const MAX_CHECKS_WITHOUT_LEVELS = 3;

/** Notices that the recorder has stopped by itself, whether or not the phone has said so. */
export class RecorderMonitor {
  #timer?: ReturnType<typeof setInterval>;
  #checksWithoutLevels = 0;

  constructor(private readonly onStopped: () => void) {}

  start(): void {
    this.stop();
    this.#checksWithoutLevels = 0;
    this.#timer = setInterval(() => this.#check(), CHECK_INTERVAL_MS);
    // It may have stopped before anybody watched.
    this.#check();
  }

  stop(): void {
    clearInterval(this.#timer);
  }

  /** Levels have come, were they of silence. */
  readonly handleLevels = (): void => {
    this.#checksWithoutLevels = 0;
  };

  #check(): void {
    const { status } = microphoneRecorderService.state;
    const isRecording = status === MicrophoneRecorderStatusEnum.RECORDING;
    if (isRecording && this.#checksWithoutLevels++ < MAX_CHECKS_WITHOUT_LEVELS) return;
    this.stop();
    this.onStopped();
  }
}
