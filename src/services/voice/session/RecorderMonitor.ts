import { MicrophoneRecorderStatusEnum } from "../../../foundation/native/stored/microphoneEnums";
import { microphoneRecorderService } from "../../audio/microphoneRecorderService";

const CHECK_INTERVAL_MS = 1000;
/**
 * The native recorder reports audio levels ten times a second. If none arrive during this many
 * checks, it isn't recording any more.
 */
const MAX_CHECKS_WITHOUT_LEVELS = 3;

/** Detects that the recorder has stopped by itself, even if it sent no event. */
export class RecorderMonitor {
  #timer?: ReturnType<typeof setInterval>;
  #checksWithoutLevels = 0;

  constructor(private readonly onStopped: () => void) {}

  start(): void {
    this.stop();
    this.#checksWithoutLevels = 0;
    this.#timer = setInterval(() => this.#check(), CHECK_INTERVAL_MS);
    // The recorder may have stopped before the monitor was started.
    this.#check();
  }

  stop(): void {
    clearInterval(this.#timer);
  }

  /** Must be called for all audio levels, including those of silence. */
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
