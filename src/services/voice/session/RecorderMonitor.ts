import { MicrophoneRecorderStatusEnum } from "../../../foundation/native/stored/microphoneEnums";
import { microphoneRecorderService } from "../../audio/microphoneRecorderService";

const CHECK_INTERVAL_MS = 1000;
/**
 * After this many checks without new audio levels, the recorder counts as stopped. Normally, it
 * reports audio levels ten times a second.
 */
const MAX_CHECKS_WITHOUT_LEVELS = 3;

/** Detects when the native recorder has stopped unexpectedly, even if it sent no event. */
export class RecorderMonitor {
  #timer?: ReturnType<typeof setInterval>;
  #checksWithoutLevels = 0;

  constructor(private readonly onStopped: () => void) {}

  start(): void {
    this.stop();
    this.#checksWithoutLevels = 0;
    this.#timer = setInterval(() => this.#checkRecorder(), CHECK_INTERVAL_MS);
    // Check immediately, because the recorder may already have stopped.
    this.#checkRecorder();
  }

  stop(): void {
    clearInterval(this.#timer);
  }

  /** Must be called whenever audio levels arrive, even during silence. */
  readonly handleAudioLevels = (): void => {
    this.#checksWithoutLevels = 0;
  };

  #checkRecorder(): void {
    const { status } = microphoneRecorderService.state;
    const isRecording = status === MicrophoneRecorderStatusEnum.RECORDING;
    if (isRecording && this.#checksWithoutLevels++ < MAX_CHECKS_WITHOUT_LEVELS) return;
    this.stop();
    this.onStopped();
  }
}
