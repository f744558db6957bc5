import { SAMPLE_RATE } from "../audioFiles";
import type { AudioSource, MicrophoneHandle, SamplesCallback } from "../core/Microphone";
import processor from "./microphoneProcessor.ts?worker&url";

export const computerMicrophone: AudioSource = {
  async open(onSamples, onDisconnect) {
    try {
      return await openMicrophone(onSamples, onDisconnect);
    } catch (error) {
      throw new Error(
        MICROPHONE_ERROR_MESSAGES[(error as Error).name] ??
          "The computer's microphone does not work.",
      );
    }
  },
};

/** Error messages for the user, keyed by the name of the browser's error. */
const MICROPHONE_ERROR_MESSAGES: Record<string, string> = {
  NotAllowedError: "The browser doesn't let this page listen.",
  NotFoundError: "This computer has no microphone.",
  NotReadableError: "Another program is using the microphone.",
  // Firefox 140 throws this error, because it can record only at the microphone's own sample rate.
  NotSupportedError: "This browser is too old to hear you.",
};

async function openMicrophone(
  onSamples: SamplesCallback,
  onDisconnect: () => void,
): Promise<MicrophoneHandle> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } });
  const [track] = stream.getAudioTracks();
  // Create the context after opening the microphone. Otherwise, browsers suspend it until the user
  // interacts with the page.
  const context = new AudioContext({ sampleRate: SAMPLE_RATE });
  const close = () => {
    track?.stop();
    void context.close();
  };
  try {
    await context.audioWorklet.addModule(processor);
    const workletNode = new AudioWorkletNode(context, "microphone", { numberOfOutputs: 0 });
    workletNode.port.onmessage = ({ data }) => onSamples(data);
    context.createMediaStreamSource(stream).connect(workletNode);
  } catch (error) {
    close();
    throw error;
  }
  if (track) track.onended = onDisconnect;
  const device = {
    device_id: track?.getSettings().deviceId ?? "",
    device_name: track?.label ?? "",
    device_type: "BuiltIn",
  };
  return { device, close };
}

/** Loads an audio file and returns its samples. The browser must be able to decode the file. */
export async function loadAudioSamples(url: string): Promise<Int16Array> {
  const response = await fetch(url);
  if (!response.ok) throw new Error(`Cannot load the audio file ${url}.`);
  const audioContext = new OfflineAudioContext(1, 1, SAMPLE_RATE);
  const audioBuffer = await audioContext.decodeAudioData(await response.arrayBuffer());
  return Int16Array.from(
    audioBuffer.getChannelData(0),
    (sample) => Math.max(-1, Math.min(1, sample)) * 32767,
  );
}
