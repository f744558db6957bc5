import { reportFailure } from "../../../../foundation/errorReporting";
import { insist } from "../../../../foundation/tasks/insist";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { userInfoActions } from "../../../../services/account/userInfoState";
import { rsaCryptoService } from "../../../../services/api/rsaCryptoService";
import { microphoneRecorderService } from "../../../../services/audio/microphoneRecorderService";
import { voiceRecorderService } from "../../../../services/voice/voiceRecorderService";
import { restartPages } from "../navigation/restartPages";
import { forgetWritten } from "./leftovers";
import { giveUpWhatGoes, removeWhatGoes } from "./removeAccount";

const { webSocketService } = voiceRecorderService;

/** In this order. What a store showed of the person goes with their record. */
const STEPS: Record<string, () => unknown> = {
  "end the dictation": () => voiceRecorderService.cancelRecording(),
  "close the microphone": () => microphoneRecorderService.stopService(),
  "close the connection": () => webSocketService.disconnect(),
  "keep it closed": () => webSocketService.updateUserToken({ userId: "", token: "" }),
  // Before the record: a phone that ends the app in between leaves somebody who can sign out again.
  "forget what was written": () => forgetWritten(),
  "note what goes with them": () => giveUpWhatGoes(),
  "remove the record": () => userInfoActions.clearUserInfo(),
  "clear the keyboards": () => clientSettingsActions.clearClientSettings(),
  "forget the server's key": () => rsaCryptoService.clear(),
  // Since there is no record any more, none can begin after this one.
  "end a dictation that began meanwhile": () => voiceRecorderService.stopService(),
  "go to the first page": () => restartPages(),
  // It takes longest. The next sign-in waits for it.
  "remove what goes with them": () => removeWhatGoes(),
};

let running: Promise<void> | null = null;

/** Never rejects. A call while one runs joins it: refused requests come in numbers. */
export function signOut(): Promise<void> {
  running ??= run().finally(() => {
    running = null;
  });
  return running;
}

/** For whoever wants to sign in next. */
export const signOutUnderWay = async (): Promise<void> => running ?? undefined;

/** A step that fails must not keep the next one from leaving nothing behind. */
async function run(): Promise<void> {
  for (const [what, step] of Object.entries(STEPS)) {
    try {
      await insist(step);
    } catch (error) {
      reportFailure(`[AUTH] The sign-out could not ${what}:`, error);
    }
  }
}
