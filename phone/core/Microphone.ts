import type { AudioDeviceInfo } from "../../src/foundation/native/QVAudioRecorderModule";
import { SAMPLE_RATE } from "../audioFiles";
import type { Clock } from "./clock";
import type { Settings } from "./Settings";

/** The computer's own microphone, where the phone has a page. */
export interface ComputerMicrophone {
  /** Gives null when the computer has none, and rejects when it may not be used. */
  open(hear: Hear, lost: () => void): Promise<OpenMicrophone | null>;
}

export interface OpenMicrophone {
  readonly device: AudioDeviceInfo;
  close(): void;
}

/** 16-bit samples at 16 kHz, about 20 ms at a time. */
export type Hear = (samples: Int16Array) => void;

interface Listener {
  hear: Hear;
  /** The microphone was unplugged. */
  lost(): void;
}

interface PlayedSound {
  samples: Int16Array;
  position: number;
  end(): void;
}

const BUILT_IN: AudioDeviceInfo = {
  device_id: "built-in",
  device_name: "Built-in microphone",
  device_type: "BuiltIn",
};
const STEP = 20;
/** After a long sleep of the computer nobody needs all the silence in between. */
const LONGEST_STEP = 10_000;

/**
 * What the phone hears: the computer's microphone or, once a sound was played
 * into it, such sounds at the speed of the phone's clock with silence between.
 */
export class Microphone {
  /** The page puts the computer's microphone here. */
  computer: ComputerMicrophone | null = null;
  readonly #listeners = new Set<Listener>();
  #source: Promise<OpenMicrophone | null> | null = null;
  #sounds: PlayedSound[] = [];
  #stopSteps: (() => void) | null = null;

  constructor(
    private readonly settings: Settings,
    private readonly clock: Clock,
  ) {
    settings.subscribe((now, before) => {
      if (now.computerMicrophone === before.computerMicrophone) return;
      void this.#chooseSource().catch(() => this.#lose());
    });
  }

  /** Several can listen at once. */
  async open(hear: Hear, lost: () => void): Promise<OpenMicrophone> {
    const listener = { hear, lost };
    const close = () => {
      this.#listeners.delete(listener);
      void this.#chooseSource().catch(() => undefined);
    };
    this.#listeners.add(listener);
    try {
      const source = await this.#chooseSource();
      return { device: source?.device ?? BUILT_IN, close };
    } catch (error) {
      close();
      throw error;
    }
  }

  /** Resolves when the sound has ended, heard or not. */
  play(samples: Int16Array): Promise<void> {
    this.settings.change({ computerMicrophone: false });
    return new Promise((end) => {
      this.#sounds.push({ samples, position: 0, end });
      this.#step();
    });
  }

  /** Ends what is being played. */
  hush(): void {
    for (const sound of this.#sounds.splice(0)) sound.end();
  }

  async #chooseSource(): Promise<OpenMicrophone | null> {
    const wanted = this.#listeners.size > 0 && this.settings.now.computerMicrophone;
    if (!wanted) {
      const source = this.#source;
      this.#source = null;
      void source?.then((open) => open?.close()).catch(() => undefined);
    } else if (!this.#source && this.computer) {
      const source = this.computer.open(
        (samples) => this.#source === source && this.#hear(samples),
        () => this.#source === source && this.#lose(),
      );
      this.#source = source;
    }
    const chosen = this.#source;
    try {
      return await chosen;
    }
  }
}
