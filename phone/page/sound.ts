import { SAMPLE_RATE } from "../audioFiles";
import type { SoundSource } from "../core/Microphone";
import processor from "./microphoneProcessor.ts?worker&url";

export const computerMicrophone: SoundSource = {
  async open(hear, lost) {
    const stream = await openStream();
    const track = stream?.getAudioTracks()[0];
    if (!stream || !track) return null;
    // Made while the microphone is open, it runs although nobody has touched the page.
    const context = new AudioContext({ sampleRate: SAMPLE_RATE });
    const close = () => {
      track.stop();
      void context.close();
    };
    try {
      await context.audioWorklet.addModule(processor);
    } catch (error) {
      close();
      throw error;
    }
    const listener = new AudioWorkletNode(context, "microphone", { numberOfOutputs: 0 });
    listener.port.onmessage = ({ data }) => hear(data);
    context.createMediaStreamSource(stream).connect(listener);
    track.onended = lost;
    const device = {
      device_id: track.getSettings().deviceId ?? "",
      device_name: track.label,
      device_type: "BuiltIn",
    };
    return { device, close };
  },
};

/** Null when the computer has no microphone. */
async function openStream(): Promise<MediaStream | null> {
  try {
    return await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } });
  } catch (error) {
    if ((error as Error).name === "NotFoundError") return null;
    throw error;
  }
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
