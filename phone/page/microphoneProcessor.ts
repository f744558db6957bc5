/** Runs on the browser's audio thread, where a busy page cannot make it miss a sound. */

declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: typeof AudioWorkletProcessor): void;

class MicrophoneProcessor extends AudioWorkletProcessor {
  readonly #heard = new Int16Array(320);
  #filled = 0;

  process([input]: Float32Array[][]): boolean {
    for (const value of input?.[0] ?? []) {
      this.#heard[this.#filled++] = Math.max(-1, Math.min(1, value)) * 32767;
      if (this.#filled < this.#heard.length) continue;
      this.port.postMessage(this.#heard);
      this.#filled = 0;
    }
    return true;
  }
}

registerProcessor("microphone", MicrophoneProcessor);
