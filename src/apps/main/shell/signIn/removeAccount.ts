import { cacheable } from "../../../../foundation/cacheable";
import { reportFailure } from "../../../../foundation/errorReporting";
import type { AuthInfo, UserInfo } from "../../../../foundation/native/stored/UserInfo";
import { appSettingService } from "../../../../foundation/settings/appSettingService";
import { localStorageService } from "../../../../foundation/storage/localStorageService";
import { insist } from "../../../../foundation/tasks/insist";
import { isAccountKnown } from "../../../../services/account/requests/isAccountKnown";
import { voiceHistoryService } from "../../../../services/history/voiceHistoryService";
import { readUserInfo } from "../../../../services/person/userInfo";
import { isAnswered } from "../../onboarding/onboardingActions";
import { decisions } from "../firstRoute/decisions";
import { removeLeftovers } from "./leftovers";

/**
 * Who has asked for their account to be closed, until the answer is known. They may
 * sign out before, and then their credential is stored nowhere.
 */
const asking = new Map<string, AuthInfo>();

/** Of them, those whose request is still on its way. */
const confirmed = new Set<string>();

/**
 * For the request that closes the account. Its answer may get lost, and its person sign
 * out before: they have agreed to leave nothing here, and do so whatever the server says.
 */
export async function whileClosing<Answer>(request: () => Promise<Answer>) {
  const auth = await readAuth();
  const userId = auth?.user_id;
  if (auth) {
    asking.set(auth.user_id, auth);
    confirmed.add(auth.user_id);
    await note(() => localStorageService.setItem("closing-account", auth.user_id));
  }
  try {
    return { userId, answer: await request() };
  } finally {
    if (userId) confirmed.delete(userId);
  }
}

/**
 * Whether the server still knows an account that it did not say to have closed. If
 * so, a session that ends months later must not take the dictations with it; if
 * not, the phone is cleared.
 */
export async function settleClosing(): Promise<void> {
  const current = await findClosing();
  if (current) asking.set(current.user_id, current);
  // While the request is on its way the account is still there.
  const unsure = [...asking.values()].filter(({ user_id }) => !confirmed.has(user_id));
  await Promise.all(unsure.map(settle));
}

async function settle(auth: AuthInfo): Promise<void> {
  const isKnown = await isAccountKnown(auth);
  if (isKnown === false) await removeClosed(auth.user_id);
  if (!isKnown || confirmed.has(auth.user_id)) return;
  asking.delete(auth.user_id);
  await forgetClosing(auth.user_id);
}

/** The next one may have asked for the same meanwhile. */
async function forgetClosing(userId: string): Promise<void> {
  if ((await localStorageService.getItem("closing-account")) !== userId) return;
  await localStorageService.removeItem("closing-account");
}

/** Who is signed in, when it is their account. */
async function findClosing(): Promise<AuthInfo | undefined> {
  const userId = await localStorageService.getItem("closing-account");
  const auth = await readAuth();
  return auth && auth.user_id === userId ? auth : undefined;
}

const readAuth = async () => (await insist(readUserInfo))?.auth;

export const readUserId = async () => (await readAuth())?.user_id;

// What goes is noted first, and removed once its person is out: the app may end in between

/** For a credential that the server refuses. */
export async function giveUpClosing(): Promise<void> {
  const auth = await findClosing();
  if (auth) await giveUp(auth.user_id);
}

/** For a sign-out. */
export async function giveUpWhatGoes(): Promise<void> {
  const record = await insist(readUserInfo);
  const userId = record?.auth?.user_id;
  if (userId && (confirmed.has(userId) || (await isClaimed(userId, record)))) await giveUp(userId);
}

/**
 * Whether only the link has said who they are. Then all that lies here under that id is
 * from this one sign-in, and might be found one day by the person whose id it is.
 */
async function isClaimed(userId: string, record: UserInfo): Promise<boolean> {
  if ((await localStorageService.getItem("sign-in-unfinished")) !== userId) return false;
  return !isAnswered(record) || record.user_id !== userId;
}

async function giveUp(userId: string): Promise<void> {
  asking.delete(userId);
  await insist(readGoing);
  going = [...(going ?? []), userId];
  await note(storeGoing);
  await note(() => forgetClosing(userId));
}

/** A phone that has no room even for that can still be cleared, as long as this app runs. */
const note = (write: () => Promise<void>): Promise<void> =>
  insist(write).catch((error) => reportFailure("[AUTH] Nobody would know of it later:", error));

/** Whose data goes, in the order in which they were given up. Null until it was read. */
let going: string[] | null = null;

async function readGoing(): Promise<string[]> {
  const noted = going ?? (await localStorageService.getItem("closed-accounts")) ?? [];
  going ??= noted;
  return going;
}

const storeGoing = (): Promise<void> =>
  going?.length
    ? localStorageService.setItem("closed-accounts", going)
    : localStorageService.removeItem("closed-accounts");

/** Also at the next start: the keyboard may end a dictation after this. */
export async function removeWhatGoes(): Promise<void> {
  const userIds = await readGoing();
  if (userIds.length > 0) await removeDataOf(userIds);
}

/**
 * Removes what the phone holds of an account that has just been closed. Its person may
 * have left, and the next one sign in at this moment: nothing of theirs may go with it.
 */
export const removeClosed = (userId: string): Promise<void> =>
  decisions.run(async () => {
    await giveUp(userId);
    await removeWhatGoes();
  });

export const finishRemovals = cacheable(async (): Promise<void> => {
  const userIds = await readGoing();
  if (userIds.length === 0) return;
  await removeDataOf(userIds);
  // Others may have been given up meanwhile.
  going = going?.slice(userIds.length) ?? [];
  await storeGoing();
});

/** Who comes back has an account that was not closed after all, and keeps what is new. */
export async function finishRemovalOf(userId: string): Promise<void> {
  if ((await readGoing()).includes(userId)) await finishRemovals();
}

async function removeDataOf(closed: string[]): Promise<void> {
  // First: they take the most room, and what comes last may need some.
  for (const userId of closed) await voiceHistoryService.deleteHistoryOfUser(userId);
  // Older versions did not note whose the records are.
  const owner = (await localStorageService.getItem("last-user-id")) ?? (await readUserId());
  if (!owner || closed.includes(owner)) {
    await removeLeftovers();
    await localStorageService.removeItem("last-user-id");
  }
  await appSettingService.updateAppSettings(({ historyDurationByUser = {}, ...settings }) => ({
    ...settings,
    historyDurationByUser: Object.fromEntries(
      Object.entries(historyDurationByUser).filter(([userId]) => !closed.includes(userId)),
    ),
  }));
}
