import type { AudioDeviceInfo } from "../../src/foundation/native/QVAudioRecorderModule";
import type { Clock } from "./clock";
import { PlaybackSource } from "./PlaybackSource";
import type { SettingsStore } from "./SettingsStore";

/** Receives 16-bit mono samples at 16 kHz, usually about 20 ms at a time. */
export type SamplesCallback = (samples: Int16Array) => void;

export interface AudioSource {
  /**
   * Opens the audio source. If that fails, rejects with an error message for the user.
   * `onDisconnect` is called when the microphone is lost, for example because it was unplugged.
   */
  open(onSamples: SamplesCallback, onDisconnect: () => void): Promise<MicrophoneHandle>;
}

export interface MicrophoneHandle {
  readonly device: AudioDeviceInfo;
  close(): void;
}

/**
 * The microphone of the simulated phone. It records either the computer's microphone or audio that
 * the simulator plays into it.
 */
export class Microphone {
  /** The computer's microphone, set by the browser page. Null in Node unless a test sets it. */
  computerSource: AudioSource | null = null;
  /**
   * The error message for the user if the computer's microphone could not be opened. Empty if the
   * last attempt succeeded.
   */
  errorMessage = "";
  readonly #playback: PlaybackSource;

  constructor(
    private readonly settings: SettingsStore,
    clock: Clock,
  ) {
    this.#playback = new PlaybackSource(clock);
  }

  /** Opens the microphone. Both apps can record at the same time. */
  open(onSamples: SamplesCallback, onDisconnect: () => void): Promise<MicrophoneHandle> {
    return new Promise((resolve, reject) => {
      let openHandle: MicrophoneHandle | null = null;
      let latestAttempt = 0;
      const closeOpenHandle = () => {
        openHandle?.close();
        openHandle = null;
      };
      const close = () => {
        latestAttempt++;
        unsubscribe();
        closeOpenHandle();
      };
      const switchSource = async () => {
        const attempt = ++latestAttempt;
        closeOpenHandle();
        try {
          const newHandle = await this.#openSource(onSamples, onDisconnect);
          // While the browser was asking for permission, the caller may have closed the microphone,
          // or the user may have chosen another source.
          if (attempt !== latestAttempt) {
            newHandle.close();
            return;
          }
          openHandle = newHandle;
          resolve({ device: newHandle.device, close });
        } catch (error) {
          if (attempt !== latestAttempt) return;
          close();
          reject(error);
          onDisconnect();
        }
      };
      const unsubscribe = this.settings.subscribe((current, previous) => {
        if (current.computerMicrophone !== previous.computerMicrophone) void switchSource();
      });
      void switchSource();
    });
  }

  /**
   * Turns off the computer's microphone and plays audio into the simulated one. Resolves when the
   * audio has ended.
   */
  playSimulatedInput(samples: Int16Array): Promise<void> {
    this.settings.update({ computerMicrophone: false });
    return this.#playback.play(samples);
  }

  stopSimulatedInput(): void {
    this.#playback.stopAllSounds();
  }

  async #openSource(
    onSamples: SamplesCallback,
    onDisconnect: () => void,
  ): Promise<MicrophoneHandle> {
    if (this.computerSource && this.settings.current.computerMicrophone) {
      try {
        const handle = await this.computerSource.open(onSamples, onDisconnect);
        this.errorMessage = "";
        return handle;
      } catch (error) {
        // Continue without the computer's microphone, because the user can still play a sample
        // sentence into this recording.
        this.errorMessage = (error as Error).message;
        this.settings.update({ computerMicrophone: false });
      }
    }
    return this.#playback.open(onSamples);
  }
}
