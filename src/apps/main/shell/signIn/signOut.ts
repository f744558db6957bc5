import { reportFailure } from "../../../../foundation/errorReporting";
import type { UserInfo } from "../../../../foundation/native/stored/UserInfo";
import { fireAndForget } from "../../../../foundation/tasks/fireAndForget";
import { retryWithoutDelay, withRetries } from "../../../../foundation/tasks/withRetries";
import { clientSettingsActions } from "../../../../input-methods/settings/clientSettingsActions";
import { userInfoActions } from "../../../../services/account/userInfoState";
import { rsaCryptoService } from "../../../../services/api/rsaCryptoService";
import { microphoneRecorderService } from "../../../../services/audio/microphoneRecorderService";
import { getCurrentAuth } from "../../../../services/auth/authChanges";
import { readUserInfo } from "../../../../services/auth/userInfo";
import { voiceRecorderService } from "../../../../services/voice/voiceRecorderService";
import { hasAccountData } from "../../onboarding/onboardingActions";
import { resetNavigation } from "../navigation/resetNavigation";
import { isAccountDeletionInFlight, tryRemovePendingDeletion } from "./accountDeletion";
import { deleteTypedText } from "./localUserData";
import {
  addScheduledDeletion,
  cancelScheduledDeletion,
  deleteScheduledData,
} from "./scheduledDeletions";
import { signInProgress } from "./signInProgress";

const { webSocketService } = voiceRecorderService;

type SignOutSteps = Record<string, () => unknown>;

/**
 * Steps that run, in this order, before the user record is removed. Removing it resets the stores
 * that contain the user's data.
 */
const STEPS_BEFORE_REMOVING_USER: SignOutSteps = {
  "end the dictation": () => voiceRecorderService.cancelRecording(),
  "close the microphone": () => microphoneRecorderService.stopService(),
  "close the connection": () => webSocketService.disconnect(),
  "clear the connection's credentials": () =>
    webSocketService.updateUserToken({ userId: "", token: "" }),
  // Delete the text while the user record still exists. If the app is killed in between, the user
  // is still signed in, and the next sign-out deletes the text.
  "delete typed text": () => deleteTypedText(),
};
const STEPS_AFTER_REMOVING_USER: SignOutSteps = {
  "clear the keyboard settings": () => clientSettingsActions.clearClientSettings(),
  "clear the server's public key": () => rsaCryptoService.clear(),
  // No new dictation can start after this step, because the user record has been removed.
  "end a dictation that began during the sign-out": () => voiceRecorderService.stopService(),
  "reset the navigation": () => resetNavigation(),
  // Runs last, because it takes the longest. The next sign-in waits until it has finished.
  "delete scheduled data": () => deleteScheduledData(),
};

/**
 * Returns the user's ID if this sign-out must also delete their local data. This is the case if
 * their account is being deleted, or if the server has never verified them.
 */
async function getUserIdForDataDeletion(): Promise<string | undefined> {
  const record = await readUserInfo();
  const userId = record?.auth?.user_id;
  if (userId && (isAccountDeletionInFlight(userId) || (await isUnverifiedUser(userId, record))))
    return userId;
  return undefined;
}

/**
 * Whether the user ID comes from a sign-in link and was never confirmed by the server. It may
 * belong to someone else, who must not find this user's data when they sign in.
 */
async function isUnverifiedUser(userId: string, record: UserInfo): Promise<boolean> {
  if ((await signInProgress.read()) !== userId) return false;
  return !hasAccountData(record) || record.user_id !== userId;
}

let currentSignOut: Promise<void> | null = null;

/**
 * Signs the user out. Rejects if the user record can't be read or removed. The user then stays
 * signed in. Simultaneous calls share one sign-out, because the server often rejects several
 * requests at once.
 */
export function signOut(): Promise<void> {
  currentSignOut ??= performSignOut().finally(() => {
    currentSignOut = null;
  });
  return currentSignOut;
}

/** Waits until no sign-out is in progress. Never rejects. */
export const waitForSignOut = async (): Promise<void> => currentSignOut?.catch(() => {});

async function performSignOut(): Promise<void> {
  await runSignOutSteps(STEPS_BEFORE_REMOVING_USER);
  const currentUserId = getCurrentAuth()?.user_id;
  const scheduled = new Set<string>();
  try {
    await withRetries(async () => {
      // Check this in each attempt, because the user may delete their account between two attempts.
      const userId = await retryWithoutDelay(getUserIdForDataDeletion);
      if (userId && !scheduled.has(userId)) {
        await addScheduledDeletion(userId);
        scheduled.add(userId);
      }
      await userInfoActions.clearUserInfo();
    });
  } catch (error) {
    for (const userId of scheduled)
      await tryStep("cancel the scheduled deletion", () => cancelScheduledDeletion(userId));
    restoreConnectionAndThrow(error);
  }
  // Check again, because the user may have deleted their account during the last attempt.
  if (currentUserId && !scheduled.has(currentUserId) && isAccountDeletionInFlight(currentUserId)) {
    await tryStep("schedule the data deletion", () => addScheduledDeletion(currentUserId));
    scheduled.add(currentUserId);
  }
  for (const userId of scheduled) {
    await tryStep("clear the pending account deletion", () => tryRemovePendingDeletion(userId));
  }
  await runSignOutSteps(STEPS_AFTER_REMOVING_USER);
}

async function runSignOutSteps(steps: SignOutSteps): Promise<void> {
  for (const [description, step] of Object.entries(steps)) await tryStep(description, step);
}

/**
 * Runs a step, and retries it if it fails. If it keeps failing, reports the error and continues, so
 * that the next steps still delete as much data as possible.
 */
async function tryStep<Result>(description: string, step: () => Result | Promise<Result>) {
  try {
    return await withRetries(step);
  } catch (error) {
    reportFailure(`[AUTH] The sign-out failed to ${description}:`, error);
    return undefined;
  }
}

/** Restores the voice connection after a failed sign-out, and throws the error again. */
function restoreConnectionAndThrow(error: unknown): never {
  const { user_id: userId = "", refresh_token: token = "" } = getCurrentAuth() ?? {};
  webSocketService.updateUserToken({ userId, token });
  fireAndForget(webSocketService.connect());
  throw error;
}
