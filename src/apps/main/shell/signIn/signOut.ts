import { reportFailure } from "../../../../foundation/errorReporting";
import type { UserInfo } from "../../../../foundation/native/stored/UserInfo";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { insist } from "../../../../foundation/tasks/insist";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { userInfoActions } from "../../../../services/account/userInfoState";
import { rsaCryptoService } from "../../../../services/api/rsaCryptoService";
import { microphoneRecorderService } from "../../../../services/audio/microphoneRecorderService";
import { readUserInfo } from "../../../../services/person/userInfo";
import { voiceRecorderService } from "../../../../services/voice/voiceRecorderService";
import { isAnswered } from "../../onboarding/onboardingActions";
import { restartPages } from "../navigation/restartPages";
import { giveUp, isBeingClosed } from "./closing";
import { forgetWritten } from "./leftovers";
import { removeNoted } from "./removals";

const { webSocketService } = voiceRecorderService;

/** In this order. What a store showed of the person goes with their record. */
const STEPS: Record<string, () => unknown> = {
  "end the dictation": () => voiceRecorderService.cancelRecording(),
  "close the microphone": () => microphoneRecorderService.stopService(),
  "close the connection": () => webSocketService.disconnect(),
  "keep it closed": () => webSocketService.updateUserToken({ userId: "", token: "" }),
  // Before the record: a phone that ends the app in between leaves somebody who can sign out again.
  "forget what was written": () => forgetWritten(),
  "note what goes with them": () => noteWhatGoes(),
  "remove the record": () => userInfoActions.clearUserInfo(),
  "clear the keyboards": () => clientSettingsActions.clearClientSettings(),
  "forget the server's key": () => rsaCryptoService.clear(),
  // Since there is no record any more, none can begin after this one.
  "end a dictation that began meanwhile": () => voiceRecorderService.stopService(),
  "go to the first page": () => restartPages(),
  // It takes longest. The next sign-in waits for it.
  "remove what goes with them": () => removeNoted(),
};

/** The data of somebody who has asked for that, or who may be somebody else. */
async function noteWhatGoes(): Promise<void> {
  const record = await readUserInfo();
  const userId = record?.auth?.user_id;
  if (userId && (isBeingClosed(userId) || (await isClaimed(userId, record)))) await giveUp(userId);
}

/**
 * Whether only the link has said who they are. Then all that lies here under that id is
 * from this one sign-in, and might be found one day by the person whose id it is.
 */
async function isClaimed(userId: string, record: UserInfo): Promise<boolean> {
  if ((await localStorageService.getItem("sign-in-unfinished")) !== userId) return false;
  return !isAnswered(record) || record.user_id !== userId;
}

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
