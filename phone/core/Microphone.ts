import type { AudioDeviceInfo } from "../../src/foundation/native/QVAudioRecorderModule";
import type { Clock } from "./clock";
import { PlaybackSource } from "./PlaybackSource";
import type { SettingsStore } from "./SettingsStore";

/** 16-bit samples of one channel at 16 kHz, about 20 ms at a time. */
export type SamplesCallback = (samples: Int16Array) => void;

export interface AudioSource {
  /** Rejects with what to tell people. `onDisconnect` hears of a microphone that is unplugged. */
  open(onSamples: SamplesCallback, onDisconnect: () => void): Promise<MicrophoneHandle>;
}

export interface MicrophoneHandle {
  readonly device: AudioDeviceInfo;
  close(): void;
}

/** What the phone hears: the computer's microphone, or sounds that are played into it. */
export class Microphone {
  /** Where the phone has a page, that puts the computer's microphone here. */
  computerSource: AudioSource | null = null;
  /** Why the computer's microphone could not be used the last time, in a sentence. */
  errorMessage = "";
  readonly #playback: PlaybackSource;

  constructor(
    private readonly settings: SettingsStore,
    clock: Clock,
  ) {
    this.#playback = new PlaybackSource(clock);
  }

  /** Both apps may listen at once. */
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
          // The computer's microphone may open late: its user is asked first.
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

  /** From now on the phone hears such sounds only. Resolves when this one has ended. */
  play(samples: Int16Array): Promise<void> {
    this.settings.update({ computerMicrophone: false });
    return this.#playback.play(samples);
  }

  stopPlaying(): void {
    this.#playback.stop();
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
        // A sentence can still be played into the recording that begins.
        this.errorMessage = (error as Error).message;
        this.settings.update({ computerMicrophone: false });
      }
    }
    return this.#playback.open(onSamples);
  }
}
