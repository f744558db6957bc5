import type { AudioDeviceInfo } from "../../src/foundation/native/QVAudioRecorderModule";
import type { Clock } from "./clock";
import { PlayedSounds } from "./PlayedSounds";
import type { Settings } from "./Settings";

/** 16-bit samples of one channel at 16 kHz, about 20 ms at a time. */
export type Hear = (samples: Int16Array) => void;

export interface SoundSource {
  /**
   * Gives null when there is no microphone, and rejects when it may not be used.
   * `lost` hears of one that is unplugged.
   */
  open(hear: Hear, lost: () => void): Promise<OpenMicrophone | null>;
}

export interface OpenMicrophone {
  readonly device: AudioDeviceInfo;
  close(): void;
}

/** What the phone hears: the computer's microphone, or sounds that are played into it. */
export class Microphone {
  /** Where the phone has a page, that puts the computer's microphone here. */
  computer: SoundSource | null = null;
  readonly #played: PlayedSounds;

  constructor(
    private readonly settings: Settings,
    clock: Clock,
  ) {
    this.#played = new PlayedSounds(clock);
  }

  /** Both apps may listen at once. */
  async open(hear: Hear, lost: () => void): Promise<OpenMicrophone> {
    let source = await this.#openSource(hear, lost);
    let changes = 0;
    const change = async () => {
      const own = ++changes;
      source.close();
      try {
        const next = await this.#openSource(hear, lost);
        if (own === changes) source = next;
        else next.close();
      } catch {
        if (own === changes) lost();
      }
    };
    const unsubscribe = this.settings.subscribe((now, before) => {
      if (now.computerMicrophone !== before.computerMicrophone) void change();
    });
    return {
      device: source.device,
      close() {
        changes++;
        unsubscribe();
        source.close();
      },
    };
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
    const own = this.settings.now.computerMicrophone && (await this.computer?.open(hear, lost));
    return own || this.#played.open(hear);
  }
}
