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

/** These steps run in this order. Removing the user record then also resets the user's stores. */
const STEPS_BEFORE_REMOVING_USER: SignOutSteps = {
  "end the dictation": () => voiceRecorderService.cancelRecording(),
  "close the microphone": () => microphoneRecorderService.stopService(),
  "close the connection": () => webSocketService.disconnect(),
  "clear the connection's credentials": () =>
    webSocketService.updateUserToken({ userId: "", token: "" }),
  // Must run before the user record is removed. If the app ends in between, the user is still
  // signed in, and the next sign-out deletes the text.
  "delete typed text": () => deleteTypedText(),
};
const STEPS_AFTER_REMOVING_USER: SignOutSteps = {
  "clear the keyboard settings": () => clientSettingsActions.clearClientSettings(),
  "clear the server's public key": () => rsaCryptoService.clear(),
  // No dictation can start after this step, because there is no user record.
  "end a dictation that began during the sign-out": () => voiceRecorderService.stopService(),
  "reset the navigation": () => resetNavigation(),
  // This step takes the longest, so it comes last. The next sign-in waits for it.
  "delete scheduled data": () => deleteScheduledData(),
};

/**
 * Returns the user if this sign-out must delete their data, because they are deleting their account
 * or the server has never verified them.
 */
async function findUserToDelete(): Promise<string | undefined> {
  const record = await readUserInfo();
  const userId = record?.auth?.user_id;
  if (userId && (isDeletionInFlight(userId) || (await isUnverifiedUser(userId, record))))
    return userId;
  return undefined;
}

/**
 * Whether only the sign-in link says who the user is. All local data under this ID then comes from
 * this sign-in, and the real owner of the ID must not find it later.
 */
async function isUnverifiedUser(userId: string, record: UserInfo): Promise<boolean> {
  if ((await signInProgress.read()) !== userId) return false;
  return !hasAccountData(record) || record.user_id !== userId;
}

let currentSignOut: Promise<void> | null = null;

/**
 * Rejects if the user record can't be read or removed; the user then stays signed in. Simultaneous
 * calls share one sign-out, because the server often rejects several requests at once.
 */
export function signOut(): Promise<void> {
  currentSignOut ??= performSignOut().finally(() => {
    currentSignOut = null;
  });
  return currentSignOut;
}

/** Resolves when no sign-out is in progress; never rejects. */
export const waitForSignOut = async (): Promise<void> => currentSignOut?.catch(() => {});

async function performSignOut(): Promise<void> {
  await runSteps(STEPS_BEFORE_REMOVING_USER);
  const scheduled = new Set<string>();
  try {
    await withRetries(async () => {
      // Checked in each attempt, because the user may delete the account between two attempts.
      const userId = await retryImmediately(findUserToDelete);
      if (userId && !scheduled.has(userId)) {
        await addScheduledDeletion(userId);
        scheduled.add(userId);
      }
      await userInfoActions.clearUserInfo();
    });
  } catch (error) {
    for (const userId of scheduled)
      await tryStep("cancel the scheduled deletion", () => cancelScheduledDeletion(userId));
    staySignedIn(error);
  }
  for (const userId of scheduled) {
    await tryStep("clear the pending account deletion", () => tryRemovePendingDeletion(userId));
  }
  await runSteps(STEPS_AFTER_REMOVING_USER);
}

async function runSteps(steps: SignOutSteps): Promise<void> {
  for (const [description, step] of Object.entries(steps)) await tryStep(description, step);
}

/**
 * Retries a step. If it still fails, the next steps run anyway, so that as little data as possible
 * is left.
 */
async function tryStep<Result>(description: string, step: () => Result | Promise<Result>) {
  try {
    return await withRetries(step);
  } catch (error) {
    reportFailure(`[AUTH] The sign-out failed to ${description}:`, error);
    return undefined;
  }
}

/** Restores the voice connection, because the user stays signed in. */
function staySignedIn(error: unknown): never {
  const { user_id: userId = "", refresh_token: token = "" } = getCurrentAuth() ?? {};
  webSocketService.updateUserToken({ userId, token });
  fireAndForget(webSocketService.connect());
  throw error;
}
