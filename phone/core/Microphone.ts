import type { AudioDeviceInfo } from "../../src/foundation/native/QVAudioRecorderModule";
import type { Clock } from "./clock";
import { PlayedSounds } from "./PlayedSounds";
import type { Settings } from "./Settings";

/** 16-bit samples of one channel at 16 kHz, about 20 ms at a time. */
export type Hear = (samples: Int16Array) => void;

export interface SoundSource {
  /** Rejects with what to tell people. `lost` hears of a microphone that is unplugged. */
  open(hear: Hear, lost: () => void): Promise<OpenMicrophone>;
}

export interface OpenMicrophone {
  readonly device: AudioDeviceInfo;
  close(): void;
}

/** What the phone hears: the computer's microphone, or sounds that are played into it. */
export class Microphone {
  /** Where the phone has a page, that puts the computer's microphone here. */
  computer: SoundSource | null = null;
  /** Why the computer's microphone could not be used the last time, in a sentence. */
  trouble = "";
  readonly #played: PlayedSounds;

  constructor(
    private readonly settings: Settings,
    clock: Clock,
  ) {
    this.#played = new PlayedSounds(clock);
  }

  /** Both apps may listen at once. */
  open(hear: Hear, lost: () => void): Promise<OpenMicrophone> {
    return new Promise((resolve, reject) => {
      let source: OpenMicrophone | null = null;
      let choices = 0;
      const leave = () => {
        source?.close();
        source = null;
      };
      const close = () => {
        choices++;
        unsubscribe();
        leave();
      };
      const choose = async () => {
        const own = ++choices;
        leave();
        try {
          const next = await this.#openSource(hear, lost);
          // The computer's microphone may open late: its user is asked first.
          if (own !== choices) {
            next.close();
            return;
          }
          source = next;
          resolve({ device: next.device, close });
        } catch (error) {
          if (own !== choices) return;
          close();
          reject(error);
          lost();
        }
      };
      const unsubscribe = this.settings.subscribe((now, before) => {
        if (now.computerMicrophone !== before.computerMicrophone) void choose();
      });
      void choose();
    });
  }

  /** From now on the phone hears such sounds only. Resolves when this one has ended. */
  play(samples: Int16Array): Promise<void> {
    this.settings.change({ computerMicrophone: false });
    return this.#played.play(samples);
  }

  stopPlaying(): void {
    this.#played.stop();
  }

  async #openSource(hear: Hear, lost: () => void): Promise<OpenMicrophone> {
    if (this.computer && this.settings.now.computerMicrophone) {
      try {
        const own = await this.computer.open(hear, lost);
        this.trouble = "";
        return own;
      } catch (error) {
        // A sentence can still be played into the recording that begins.
        this.trouble = (error as Error).message;
        this.settings.change({ computerMicrophone: false });
      }
    }
    return this.#played.open(hear);
  }
}
