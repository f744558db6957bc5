import { SAMPLE_RATE } from "../audioFiles";
import type { Hear, OpenMicrophone, SoundSource } from "../core/Microphone";
import processor from "./microphoneProcessor.ts?worker&url";

export const computerMicrophone: SoundSource = {
  async open(hear, lost) {
    try {
      return await listen(hear, lost);
    } catch (error) {
      throw new Error(TROUBLES[(error as Error).name] ?? "The microphone of this computer fails.");
    }
  },
};

/** By the names that browsers have for them. */
const TROUBLES: Record<string, string> = {
  NotAllowedError: "The browser doesn't let this page listen.",
  NotFoundError: "This computer has no microphone.",
  NotReadableError: "Another program keeps the microphone.",
  // Firefox 140 takes in no microphone at another sample rate than its own.
  NotSupportedError: "This browser is too old to hear you.",
};

async function listen(hear: Hear, lost: () => void): Promise<OpenMicrophone> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } });
  const [track] = stream.getAudioTracks();
  // Made while the microphone is open, it runs although nobody has touched the page.
  const context = new AudioContext({ sampleRate: SAMPLE_RATE });
  const close = () => {
    track?.stop();
    void context.close();
  };
  try {
    await context.audioWorklet.addModule(processor);
    const listener = new AudioWorkletNode(context, "microphone", { numberOfOutputs: 0 });
    listener.port.onmessage = ({ data }) => hear(data);
    context.createMediaStreamSource(stream).connect(listener);
  } catch (error) {
    close();
    throw error;
  }
  if (track) track.onended = lost;
  const device = {
    device_id: track?.getSettings().deviceId ?? "",
    device_name: track?.label ?? "",
    device_type: "BuiltIn",
  };
  return { device, close };
}

/** The samples of any sound file that the browser can play. */
export async function readSound(url: string): Promise<Int16Array> {
  const response = await fetch(url);
  if (!response.ok) throw new Error(`There is no sound at ${url}.`);
  const decoder = new OfflineAudioContext(1, 1, SAMPLE_RATE);
  const sound = await decoder.decodeAudioData(await response.arrayBuffer());
  return Int16Array.from(
    sound.getChannelData(0),
    (value) => Math.max(-1, Math.min(1, value)) * 32767,
  );
}
