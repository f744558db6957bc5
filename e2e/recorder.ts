import type { FrameConnection } from "../phone/react-native/bridge";
import type { QVAudioRecorderModuleSpec } from "../src/foundation/native/QVAudioRecorderModule";
import type { PhoneInBrowser } from "./PhoneInBrowser";

declare global {
  interface Window {
    recorder?: { connection: FrameConnection; answers: Map<number, (value: unknown) => void> };
  }
}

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
