import type { FrameConnection } from "../phone/react-native/bridge";
import type { QVAudioRecorderModuleSpec } from "../src/foundation/native/QVAudioRecorderModule";
import type { PhoneInBrowser } from "./PhoneInBrowser";

declare global {
  interface Window {
    recorderClient?: {
      connection: FrameConnection;
      resolvers: Map<number, (value: unknown) => void>;
    };
  }
}

type RecorderOperation = Exclude<keyof QVAudioRecorderModuleSpec, "getConstants">;

/**
 * Calls the simulator's native audio recorder directly. The test connects to the simulator as if it
 * were the main app.
 */
export function invokeAudioRecorder<Name extends RecorderOperation>(
  phone: PhoneInBrowser,
  operation: Name,
  ...args: Parameters<QVAudioRecorderModuleSpec[Name]>
): ReturnType<QVAudioRecorderModuleSpec[Name]> {
  const result = phone.page.evaluate(
    ([operation, args]) => {
      if (!window.recorderClient) {
        const connection = window.connectFrame?.("main");
        if (!connection)
          throw new Error("The simulator's page does not accept connections from apps.");
        const resolvers = new Map<number, (value: unknown) => void>();
        connection.port.onmessage = ({ data }) => resolvers.get(data.id)?.(data.value);
        window.recorderClient = { connection, resolvers };
      }
      const { connection, resolvers } = window.recorderClient;
      const id = resolvers.size;
      return new Promise((resolve) => {
        resolvers.set(id, resolve);
        connection.call(id, "QVAudioRecorderModule", operation, args);
      });
    },
    [operation, args as unknown[]] as const,
  );
  return result as ReturnType<QVAudioRecorderModuleSpec[Name]>;
}
