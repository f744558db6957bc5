import type { AudioDeviceInfo } from "../../src/foundation/native/QVAudioRecorderModule";
import { SAMPLE_RATE } from "../audioFiles";
import type { Clock } from "./clock";
import type { Hear, SoundSource } from "./Microphone";

interface Sound {
  samples: Int16Array;
  position: number;
  end(): void;
}

const DEVICE: AudioDeviceInfo = {
  device_id: "built-in",
  device_name: "Built-in microphone",
  device_type: "BuiltIn",
};
const STEP = 20;
/** After a long sleep of the computer nobody needs all the silence in between. */
const LONGEST_GAP = 10_000;

/** Sounds played into the microphone at the speed of the phone's clock, with silence between. */
export class PlayedSounds implements SoundSource {
  readonly #listeners = new Set<Hear>();
  readonly #sounds: Sound[] = [];
  #running = false;
  #heardUntil = 0;

  constructor(private readonly clock: Clock) {}

  async open(hear: Hear) {
    // Its own, also when the same one listens twice for a moment.
    const listener: Hear = (samples) => hear(samples);
    this.#listeners.add(listener);
    this.#start();
    return { device: DEVICE, close: () => void this.#listeners.delete(listener) };
  }

  /** Resolves when the sound has ended, whether or not anyone listened. */
  play(samples: Int16Array): Promise<void> {
    return new Promise((end) => {
      this.#sounds.push({ samples, position: 0, end });
      this.#start();
    });
  }

  /** Ends everything that is being played. */
  stop(): void {
    for (const sound of this.#sounds.splice(0)) sound.end();
  }

  #start(): void {
    if (this.#running) return;
    this.#running = true;
    // Sounds go on evenly, whatever is done to the phone's clock.
    this.#heardUntil = performance.now();
    this.clock.after(STEP, () => this.#step());
  }

  #step(): void {
    const now = performance.now();
    const gap = Math.min(now - this.#heardUntil, LONGEST_GAP);
    this.#heardUntil = now;
    // In one piece: of several, the first would seem to be heard later than it was.
    if (gap > 0) this.#give(gap);
    this.#running = this.#listeners.size > 0 || this.#sounds.length > 0;
    if (this.#running) this.clock.after(STEP, () => this.#step());
  }

  #give(milliseconds: number): void {
    const heard = new Int16Array((milliseconds * SAMPLE_RATE) / 1000);
    const ended: Sound[] = [];
    let filled = 0;
    while (filled < heard.length && this.#sounds[0]) {
      const sound = this.#sounds[0];
      const part = sound.samples.subarray(sound.position, sound.position + heard.length - filled);
      heard.set(part, filled);
      filled += part.length;
      sound.position += part.length;
      if (sound.position === sound.samples.length) ended.push(...this.#sounds.splice(0, 1));
    }
    for (const hear of [...this.#listeners]) hear(heard);
    for (const sound of ended) sound.end();
  }
}
