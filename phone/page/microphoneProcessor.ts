/**
 * Receives the microphone's samples on the browser's audio thread, so that no samples are lost
 * while the page is busy.
 */

declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: typeof AudioWorkletProcessor): void;

class MicrophoneProcessor extends AudioWorkletProcessor {
  readonly #samples = new Int16Array(320);
  #sampleCount = 0;

  process([input]: Float32Array[][]): boolean {
    for (const sample of input?.[0] ?? []) {
      this.#samples[this.#sampleCount++] = Math.max(-1, Math.min(1, sample)) * 32767;
      if (this.#sampleCount < this.#samples.length) continue;
      this.port.postMessage(this.#samples);
      this.#sampleCount = 0;
    }
    return true;
  }
}

registerProcessor("microphone", MicrophoneProcessor);
