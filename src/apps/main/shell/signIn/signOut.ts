import { reportFailure } from "../../../../foundation/errorReporting";
import type { UserInfo } from "../../../../foundation/native/stored/UserInfo";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { retryImmediately, withRetries } from "../../../../foundation/tasks/withRetries";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { userInfoActions } from "../../../../services/account/userInfoState";
import { rsaCryptoService } from "../../../../services/api/rsaCryptoService";
import { microphoneRecorderService } from "../../../../services/audio/microphoneRecorderService";
import { getCurrentAuth } from "../../../../services/auth/authChanges";
import { readUserInfo } from "../../../../services/auth/userInfo";
import { voiceRecorderService } from "../../../../services/voice/voiceRecorderService";
import { hasAccountData } from "../../onboarding/onboardingActions";
import { resetNavigation } from "../navigation/resetNavigation";
import { isDeletionInFlight, tryRemovePendingDeletion } from "./accountDeletion";
import { deleteTypedText } from "./localUserData";
import {
  addScheduledDeletion,
  cancelScheduledDeletion,
  deleteScheduledData,
} from "./scheduledDeletions";
import { signInProgress } from "./signInProgress";

const { webSocketService } = voiceRecorderService;

type SignOutSteps = Record<string, () => unknown>;

/** In this order. What a store showed of the person goes with their record. */
const STEPS_BEFORE_REMOVING_USER: SignOutSteps = {
  "end the dictation": () => voiceRecorderService.cancelRecording(),
  "close the microphone": () => microphoneRecorderService.stopService(),
  "close the connection": () => webSocketService.disconnect(),
  "keep it closed": () => webSocketService.updateUserToken({ userId: "", token: "" }),
  // Before the record: a phone that ends the app in between leaves somebody who can sign out again.
  "forget what was written": () => deleteTypedText(),
};
const STEPS_AFTER_REMOVING_USER: SignOutSteps = {
  "clear the keyboards": () => clientSettingsActions.clearClientSettings(),
  "forget the server's key": () => rsaCryptoService.clear(),
  // Since there is no record any more, none can begin after this one.
  "end a dictation that began meanwhile": () => voiceRecorderService.stopService(),
  "go to the first page": () => resetNavigation(),
  // It takes longest. The next sign-in waits for it.
  "remove what goes with them": () => deleteScheduledData(),
};

/** The user whose data has to go with this sign-out: they have asked for that, or may be somebody else. */
async function findUserToDelete(): Promise<string | undefined> {
  const record = await readUserInfo();
  const userId = record?.auth?.user_id;
  if (userId && (isDeletionInFlight(userId) || (await isUnverifiedUser(userId, record))))
    return userId;
  return undefined;
}

/**
 * Whether only the link has said who they are. Then all that lies here under that id is
 * from this one sign-in, and might be found one day by the person whose id it is.
 */
async function isUnverifiedUser(userId: string, record: UserInfo): Promise<boolean> {
  if ((await signInProgress.read()) !== userId) return false;
  return !hasAccountData(record) || record.user_id !== userId;
}

let currentSignOut: Promise<void> | null = null;

/**
 * Rejects when the user record can't be read or removed: then the user stays signed in. A call
 * during a sign-out joins it, since rejected requests come in numbers.
 */
export function signOut(): Promise<void> {
  currentSignOut ??= performSignOut().finally(() => {
    currentSignOut = null;
  });
  return currentSignOut;
}

/** For whoever wants to sign in next. */
export const waitForSignOut = async (): Promise<void> => currentSignOut?.catch(() => {});

async function performSignOut(): Promise<void> {
  await runSteps(STEPS_BEFORE_REMOVING_USER);
  const scheduled = new Set<string>();
  try {
    await withRetries(async () => {
      // In each attempt: the user may close the account between two of them.
      const userId = await retryImmediately(findUserToDelete);
      if (userId && !scheduled.has(userId)) {
        await addScheduledDeletion(userId);
        scheduled.add(userId);
      }
      await userInfoActions.clearUserInfo();
    });
  } catch (error) {
    for (const userId of scheduled)
      await tryStep("keep the data", () => cancelScheduledDeletion(userId));
    staySignedIn(error);
  }
  for (const userId of scheduled) {
    await tryStep("forget the account's closing", () => tryRemovePendingDeletion(userId));
  }
  await runSteps(STEPS_AFTER_REMOVING_USER);
}

async function runSteps(steps: SignOutSteps): Promise<void> {
  for (const [description, step] of Object.entries(steps)) await tryStep(description, step);
}

/** A step that fails must not keep the next one from leaving nothing behind. */
async function tryStep<Result>(description: string, step: () => Result | Promise<Result>) {
  try {
    return await withRetries(step);
  } catch (error) {
    reportFailure(`[AUTH] The sign-out could not ${description}:`, error);
    return undefined;
  }
}

/** Restores the voice connection, since the user stays signed in. */
function staySignedIn(error: unknown): never {
  const { user_id: userId = "", refresh_token: token = "" } = getCurrentAuth() ?? {};
  webSocketService.updateUserToken({ userId, token });
  fireAndForget(webSocketService.connect());
  throw error;
}
