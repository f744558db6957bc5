import type { FrameConnection } from "../phone/react-native/bridge";
import type {
  AudioRecorderOptions,
  QVAudioRecorderModuleSpec,
} from "../src/foundation/native/QVAudioRecorderModule";
import type { PhoneInBrowser } from "./PhoneInBrowser";

declare global {
  interface Window {
    recorder?: { connection: FrameConnection; answers: Map<number, (value: unknown) => void> };
  }
}

export const RECORDER_OPTIONS: AudioRecorderOptions = {
  builtInMic: true,
  sampleSize: 16,
  sampleRate: 16_000,
  bitRate: 16_000,
  opusCompression: true,
  chunkDuration: 3,
};

type Operation = Exclude<keyof QVAudioRecorderModuleSpec, "getConstants">;

/** Works the phone's recorder from an app of the test's own, which takes the main app's place. */
export function callRecorder<Name extends Operation>(
  phone: PhoneInBrowser,
  operation: Name,
  ...args: Parameters<QVAudioRecorderModuleSpec[Name]>
): ReturnType<QVAudioRecorderModuleSpec[Name]> {
  const answer = phone.page.evaluate(
    ([operation, args]) => {
      if (!window.recorder) {
        const connection = window.connectFrame?.("main");
        if (!connection) throw new Error("The phone takes no apps.");
        const answers = new Map<number, (value: unknown) => void>();
        connection.port.onmessage = ({ data }) => answers.get(data.id)?.(data.value);
        window.recorder = { connection, answers };
      }
      const { connection, answers } = window.recorder;
      const id = answers.size;
      return new Promise((resolve) => {
        answers.set(id, resolve);
        connection.call(id, "QVAudioRecorderModule", operation, args);
      });
    },
    [operation, args as unknown[]] as const,
  );
  return answer as ReturnType<QVAudioRecorderModuleSpec[Name]>;
}
