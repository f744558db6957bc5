import type { AudioDeviceInfo } from "../../src/foundation/native/QVAudioRecorderModule";
import { SAMPLE_RATE } from "../audioFiles";
import type { Clock } from "./clock";
import type { AudioSource, SamplesCallback } from "./Microphone";

interface QueuedSound {
  samples: Int16Array;
  offset: number;
  onEnd(): void;
}

const BUILT_IN_MICROPHONE: AudioDeviceInfo = {
  device_id: "built-in",
  device_name: "Built-in microphone",
  device_type: "BuiltIn",
};
const DELIVERY_INTERVAL_MS = 20;
/**
 * Maximum length of audio to deliver at once. Otherwise, hours of silence could be delivered when
 * the computer wakes from sleep.
 */
const MAX_DELIVERED_AUDIO_MS = 10_000;

/** An audio source that plays queued sounds in real time, with silence between them. */
export class PlaybackSource implements AudioSource {
  readonly #listeners = new Set<SamplesCallback>();
  readonly #queue: QueuedSound[] = [];
  #isRunning = false;
  #deliveredUntil = 0;

  constructor(private readonly clock: Clock) {}

  async open(onSamples: SamplesCallback) {
    // Wrap `onSamples`, because the same function can briefly be registered twice, and a `Set`
    // would store it only once.
    const listener: SamplesCallback = (samples) => onSamples(samples);
    this.#listeners.add(listener);
    this.#startAudioDelivery();
    return { device: BUILT_IN_MICROPHONE, close: () => void this.#listeners.delete(listener) };
  }

  /**
   * Adds a sound to the queue. Resolves when the sound has ended or was stopped, even if no app was
   * recording.
   */
  play(samples: Int16Array): Promise<void> {
    return new Promise((onEnd) => {
      this.#queue.push({ samples, offset: 0, onEnd });
      this.#startAudioDelivery();
    });
  }

  /** Stops the current sound and clears the queue. */
  stopAllSounds(): void {
    for (const sound of this.#queue.splice(0)) sound.onEnd();
  }

  #startAudioDelivery(): void {
    if (this.#isRunning) return;
    this.#isRunning = true;
    // Use `performance.now()`, because it isn't affected by changes of the system time.
    this.#deliveredUntil = performance.now();
    this.clock.runAfter(DELIVERY_INTERVAL_MS, () => this.#deliverElapsedAudio());
  }

  #deliverElapsedAudio(): void {
    const now = performance.now();
    const elapsedMs = Math.min(now - this.#deliveredUntil, MAX_DELIVERED_AUDIO_MS);
    this.#deliveredUntil = now;
    // Deliver all audio in one block. The apps calculate the start of the recording from the first
    // block's arrival time and length.
    if (elapsedMs > 0) this.#deliverSamples(elapsedMs);
    this.#isRunning = this.#listeners.size > 0 || this.#queue.length > 0;
    if (this.#isRunning)
      this.clock.runAfter(DELIVERY_INTERVAL_MS, () => this.#deliverElapsedAudio());
  }

  #deliverSamples(durationMs: number): void {
    const samples = new Int16Array((durationMs * SAMPLE_RATE) / 1000);
    const endedSounds: QueuedSound[] = [];
    let filledLength = 0;
    while (filledLength < samples.length && this.#queue[0]) {
      const sound = this.#queue[0];
      const part = sound.samples.subarray(
        sound.offset,
        sound.offset + samples.length - filledLength,
      );
      samples.set(part, filledLength);
      filledLength += part.length;
      sound.offset += part.length;
      if (sound.offset === sound.samples.length) endedSounds.push(...this.#queue.splice(0, 1));
    }
    for (const listener of [...this.#listeners]) listener(samples);
    for (const sound of endedSounds) sound.onEnd();
  }
}
