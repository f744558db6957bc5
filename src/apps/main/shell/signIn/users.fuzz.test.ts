// @vitest-environment jsdom
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import fc from "fast-check";
import { createElement, useEffect } from "react";
import { afterEach, expect, vi } from "vitest";
import type { HttpRequest } from "../../../../../phone/network";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { FAKE_APP_TIMERS } from "../../../../../phone/testing/fakeTime";
import {
  findFilesContaining,
  readFolderContents,
} from "../../../../../phone/testing/findFilesContaining";
import { fuzz } from "../../../../../phone/testing/fuzz";
import { renderHook } from "../../../../../phone/testing/renderHook";
import {
  startTalvoranServer,
  type TalvoranServer,
} from "../../../../../server/startTalvoranServer";
import type { AppSettings } from "../../../../foundation/native/stored/AppSettings";
import type { KeyboardAppEntry } from "../../../../foundation/native/stored/KeyboardSettings";
import type { UnsentChoices } from "../../../../foundation/native/stored/UnsentChoices";
import type { AuthInfo, UserInfo } from "../../../../foundation/native/stored/UserInfo";
import type { FakeNavigationRef } from "../testing/FakeNavigationRef";

const mocks = vi.hoisted(() => ({ navigationRef: {} as FakeNavigationRef }));
vi.mock("../navigation/navigationRef", () => mocks);
vi.mock("../../screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../../../../ui/overlays/GlobalActionSheet", () => ({
  GlobalActionSheet: { getState: () => null },
}));

const loadMain = async () => ({
  ...(await import("../startup/AppInit")),
  ...(await import("./authInfo")),
  ...(await import("./deactivate/deactivateAccount")),
  ...(await import("../routing/useAppRouting")),
  ...(await import("../testing/FakeNavigationRef")),
  ...(await import("../../../../foundation/settings/appSettingsState")),
  ...(await import("../../../../input-methods/settings/keyboardSettingsState")),
  ...(await import("../../../../services/account/reports/onboardingAnalysisService")),
  ...(await import("../../../../services/account/reports/onboardingStepNames")),
  ...(await import("../../../../services/account/survey/onboardingSurveyActions")),
  ...(await import("../../../../services/auth/authChanges")),
  ...(await import("../../../../services/account/dictionary/userDictionaryState")),
  ...(await import("../../../../services/account/userInfoState")),
  ...(await import("../../../../services/account/userSettingsState")),
  ...(await import("../../../../services/debugLog/debugFileService")),
  ...(await import("../../../../services/account/usage/userUsageState")),
  ...(await import("../../../../services/history/voiceHistoryService")),
  ...(await import("../../../../services/history/voiceHistoryState")),
  ...(await import("../../../../services/voice/voiceRecorderService")),
  ...(await import("../../../../services/voice/voiceRecorderStore")),
});
const loadKeyboard = async () => ({
  ...(await import("../../../keyboard/startup/clearUserDataOnAuthChange")),
  ...(await import("../../../../input-methods/settings/keyboardSettingsState")),
  ...(await import("../../../../keyboard-engine/composition/suggest/inputMethodSuggestService")),
  ...(await import("../../../../services/auth/authChanges")),
  ...(await import("../../../../services/account/userInfoState")),
  ...(await import("../../../../services/account/usage/userUsageState")),
  ...(await import("../../../../services/voice/keyboardInputContext")),
  ...(await import("../../../../services/voice/voiceRecorderService")),
});

type MainApp = Awaited<ReturnType<typeof loadMain>>;
type KeyboardApp = Awaited<ReturnType<typeof loadKeyboard>>;

afterEach(() => void vi.useRealTimers());

const MONTH_MS = 30 * 24 * 60 * 60 * 1000;

/**
 * Names and word counts of the three users. Each user's data contains one of them, so that the test
 * can tell whose data it is.
 */
const USER_NAMES = ["Ada-Byron", "Grace-Hopper", "Mary-Shelley"];
const WORD_COUNTS = [1111, 2222, 3333];
const getUserName = (userIndex: number) => USER_NAMES[userIndex] ?? "";
/**
 * Returns a short form of the user's name, because the keyboard requests suggestions only for short
 * input.
 */
const getNickname = (userIndex: number) => getUserName(userIndex).toLowerCase().slice(0, 8);
/**
 * Returns the user's e-mail address. The third user is a staff member, because only staff accounts
 * write a recording log.
 */
const getEmail = (userIndex: number) =>
  `${getUserName(userIndex).toLowerCase()}@${userIndex === 2 ? "morvex.local" : "example.com"}`;
const findUsersIn = (value: unknown): number[] => {
  const text = JSON.stringify(value)?.toLowerCase() ?? "";
  return [0, 1, 2].filter(
    (userIndex) =>
      text.includes(getNickname(userIndex)) ||
      text.includes(`"total_words":${WORD_COUNTS[userIndex]}`),
  );
};

const waitForNextTurn = () => new Promise((resolve) => setImmediate(resolve));

const realSetTimeout = setTimeout;
let waitForServer = async () => {};
let renderPages = () => {};

/** Advances the fake clock in steps, and lets the device and the server work in between. */
async function advanceTime(milliseconds: number): Promise<void> {
  const endTime = Date.now() + milliseconds;
  const isLong = milliseconds > 1000;
  do {
    for (let turn = 0; turn < 4; turn++) await waitForNextTurn();
    await waitForServer();
    renderPages();
    // WebSocket messages need real time to arrive. Without this delay, they would arrive too late
    // on the fake clock.
    if (isLong) await new Promise((resolve) => realSetTimeout(resolve, 1));
    vi.advanceTimersByTime(isLong ? 1000 : 10);
  } while (Date.now() < endTime);
}

/** Advances the fake clock until the promise settles. */
async function advanceTimeUntil<Result>(promise: Promise<Result>): Promise<Result> {
  let isDone = false;
  const markDone = () => {
    isDone = true;
  };
  promise.then(markDone, markDone);
  for (let rounds = 0; !isDone; rounds++) {
    if (rounds > 5000) throw new Error("The promise hasn't settled.");
    await advanceTime(20);
  }
  return promise;
}

/** A simulated device that three users share. Any privacy violation is added to `violations`. */
class SharedPhone {
  readonly device = new FaultyPhone();
  main!: MainApp;
  keyboard!: KeyboardApp;
  /** Each user's latest translation language. */
  readonly targetByUser = new Map<number, string>();
  lastTarget = "";
  /** The user who chose each translation language, keyed by language. */
  readonly userByTarget = new Map<string, number>();
  #pendingTarget = "";
  readonly #storedTargets = new Set<string>();
  /** Privacy violations, such as one user's data in a store while another user is signed in. */
  readonly violations: unknown[] = [];
  /** Users whose data is stored, keyed by storage key. */
  readonly #usersByKey = new Map<string, number[]>();
  lastNumber = 0;
  /** Number of times that the signed-in user has changed. */
  userChangeCount = 0;
  /** Dictations that must stay on the disk, with the ID of the user who dictated them. */
  readonly #keptTexts = new Map<string, string>();
  /** All dictations, with the user ID that the app has stored with them. */
  readonly #dictatedTexts = new Map<string, string>();
  /**
   * Users who have deleted their history or account. Their new dictations may be deleted, too, so
   * the test doesn't expect to find them.
   */
  readonly #deletingUserIds = new Set<string>();
  /** Dictations that must no longer exist on the device. */
  readonly deletedTexts = new Set<string>();
  readonly #tokens = new Set<string>();
  /**
   * The account that each refresh token really belongs to. A forged link may combine the token with
   * another user's ID.
   */
  readonly #userIdByToken = new Map<string, string>();
  /** ID of the signed-in user if the server hasn't verified it. */
  #unconfirmedUserId = "";
  #signOutTime = 0;
  /** The latest request to delete an account. It is in flight until `deadline`. */
  #deletionRequest = { requestId: 0, userId: "", deadline: 0 };
  readonly #userIds = new Set<string>();
  /** ID of the user whose account deletion the server hasn't confirmed. */
  #pendingDeletionId = "";
  /** Users who signed out after the response to their account deletion was lost. */
  readonly #abandonedDeletions = new Set<string>();
  /**
   * Users of `#abandonedDeletions` whose credentials were lost when the app was killed. Without the
   * credentials, the app can't ask the server whether the account still exists.
   */
  readonly #uncertainUserIds = new Set<string>();
  readonly #links: string[] = [];
  /**
   * Refresh tokens of the sign-in links that the user has opened. Each token allows only one
   * sign-in.
   */
  readonly #openedTokens = new Set<string>();
  #auth: AuthInfo | null = null;
  #settings: Partial<AppSettings> = {};
  #renderedApp?: ReturnType<typeof renderHook>;
  #renderedRoutes: unknown;
  #callsUntilKill = Number.POSITIVE_INFINITY;
  #lastRequestNumber = 0;

  constructor(readonly server: TalvoranServer) {
    this.device.onCallCompleted = (app, callName, args) => {
      if (callName.startsWith("StorageModule")) this.#trackStorage(callName, args);
      if (callName === "NetworkModule.request")
        this.#trackDeletionRequest(...(args as [number, HttpRequest]));
      if (app === "main" && --this.#callsUntilKill === 0) this.device.connect("main");
    };
  }

  #trackDeletionRequest(requestId: number, { url }: HttpRequest): void {
    if (!url.endsWith("/user/delete_account")) return;
    const userId = this.#auth?.user_id ?? "";
    this.#deletionRequest = { requestId, userId, deadline: performance.now() + 29_000 };
  }

  /**
   * Sets the delays for all following responses, in milliseconds. With two delays, each response
   * arrives twice. With an empty list, no response arrives.
   */
  setResponseDelays(delays: number[]): void {
    this.device.getResponseDelays = (requestId) => {
      const responseTime = performance.now() + Math.min(...delays);
      if (
        requestId === this.#deletionRequest.requestId &&
        responseTime < this.#deletionRequest.deadline
      ) {
        this.#deletionRequest.deadline = responseTime;
      }
      return delays;
    };
  }

  /** Marks the user's dictations as deleted: they must no longer exist on the device. */
  #markTextsDeleted(userId: string): void {
    for (const [text, owner] of this.#dictatedTexts) {
      if (owner !== userId) continue;
      this.#keptTexts.delete(text);
      this.deletedTexts.add(text);
    }
  }

  #trackStorage(callName: string, args: unknown[]): void {
    const [store, change] = args as [string, Record<string, unknown> | string];
    if (callName === "StorageModule.remove") {
      this.#usersByKey.delete(`${store} ${change}`);
      if (change === "closing-account") this.#pendingDeletionId = "";
      if (change === "sign-in-unfinished") this.#unconfirmedUserId = "";
      if (change === "userInfo") {
        this.#forgetUnstoredTargets();
        const userId = this.#auth?.user_id ?? "";
        const isDeletionPending =
          userId === this.#deletionRequest.userId &&
          performance.now() < this.#deletionRequest.deadline;
        if (isDeletionPending || userId === this.#unconfirmedUserId) this.#markTextsDeleted(userId);
        else if (this.#pendingDeletionId) this.#abandonedDeletions.add(this.#pendingDeletionId);
        this.#auth = null;
        this.#signOutTime = performance.now();
      }
      // The pending language choice was never sent to the server and is now deleted, so don't
      // expect it.
      if (change === "unsent-choices") {
        for (const [userIndex, target] of this.targetByUser) {
          if (target === this.#pendingTarget) this.targetByUser.delete(userIndex);
        }
      }
    }
    if (callName !== "StorageModule.set") return;
    for (const [key, value] of Object.entries(change)) {
      this.#usersByKey.set(`${store} ${key}`, findUsersIn(value));
      if (key === "unsent-choices") {
        this.#pendingTarget = getPendingTarget(value);
        this.#storedTargets.add(this.#pendingTarget);
      }
      if (key === "closing-account") this.#pendingDeletionId = String(value);
      if (key === "closed-accounts") {
        for (const [text, userId] of this.#dictatedTexts) {
          if ((value as string[]).includes(userId)) this.#keptTexts.delete(text);
        }
      }
      if (key === "sign-in-unfinished") this.#unconfirmedUserId = String(value);
      if (key === "app-settings") this.#settings = value as AppSettings;
      if (key === "userInfo") {
        const { auth, created_at } = value as UserInfo;
        if (created_at) this.#unconfirmedUserId = "";
        this.#trackSignIn(auth ?? null);
      }
    }
    const ownedKeys = [...this.#usersByKey].filter(([, users]) => users.length > 0);
    const users = new Set(ownedKeys.flatMap(([, userIndexes]) => userIndexes));
    if (users.size > 1) this.violations.push({ stored: Object.fromEntries(ownedKeys) });
  }

  #lastUserId = "";

  #trackSignIn(auth: AuthInfo | null): void {
    const isNewSignIn = auth !== null && auth.refresh_token !== this.#auth?.refresh_token;
    this.#auth = auth;
    if (!isNewSignIn) return;
    if (!this.#openedTokens.delete(auth.refresh_token ?? "")) {
      this.violations.push({ signedInWithoutLink: auth.email });
    }
    if (auth.user_id === this.#lastUserId) return;
    this.#lastUserId = auth.user_id;
    this.userChangeCount++;
    const { hasAllowPrivate, hasFinishOnboarding } = this.#settings;
    if (hasAllowPrivate || hasFinishOnboarding)
      this.violations.push({ hasPreviousConsent: auth.email });
  }

  async start(): Promise<void> {
    await this.device.backendModules.call("StorageModule", "set", [
      "shared",
      { TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: this.server.url },
    ]);
    this.device.showApp("main");
    this.keyboard = await this.device.loadInApp("keyboard", loadKeyboard);
    this.keyboard.clearUserDataOnAuthChange();
    this.keyboard.voiceRecorderService.initialize();
    const { useUserUsageState, useKeyboardSettingsState } = this.keyboard;
    this.#checkStores(this.keyboard, [useUserUsageState, useKeyboardSettingsState]);
    await this.restartMainApp();
  }

  /** Starts the main app. If it is already running, kills it first. */
  async restartMainApp(): Promise<void> {
    const { device } = this;
    this.killAfter(Number.POSITIVE_INFINITY);
    for (const userId of this.#abandonedDeletions) this.#uncertainUserIds.add(userId);
    this.#forgetUnstoredTargets();
    const main = await device.loadInApp("main", loadMain);
    device.main.onScriptLoaded(["talvoran"]);
    this.#renderedApp?.unmount();
    this.main = main;
    this.#checkStores(main, [
      main.useUserUsageState,
      main.useUserSettingsState,
      main.useKeyboardSettingsState,
      main.useUserDictionaryState,
      main.useVoiceHistoryState,
      main.useVoiceRecorderState,
    ]);
    this.#renderMainApp();
  }

  /**
   * Forgets language choices that the app couldn't store before a sign-out or restart, so that the
   * test doesn't expect them.
   */
  #forgetUnstoredTargets(): void {
    for (const [userIndex, target] of this.targetByUser) {
      if (!this.#storedTargets.has(target)) this.targetByUser.delete(userIndex);
    }
  }

  /** Kills the main app after this many native calls, possibly in the middle of an operation. */
  killAfter(callCount: number): void {
    this.#callsUntilKill = callCount;
  }

  get isKilled(): boolean {
    return this.#callsUntilKill <= 0;
  }

  #renderMainApp(): void {
    const { main } = this;
    mocks.navigationRef = new main.FakeNavigationRef();
    this.#renderedApp = renderHook(
      () => {},
      () => [
        createElement(main.AppInit, { key: "init" }),
        ...mocks.navigationRef.routes.map((page) => {
          const PageComponent = PAGE_COMPONENTS[page.name];
          return (
            PageComponent && createElement(PageComponent, { main, ...page, key: getPageKey(page) })
          );
        }),
      ],
    );
  }

  /** Renders the screens that have opened since the last call. */
  renderNewPages(): void {
    const { routes } = mocks.navigationRef;
    if (routes === this.#renderedRoutes) return;
    this.#renderedRoutes = routes;
    this.#renderedApp?.render();
  }

  #checkStores(
    { useUserInfoState, isCurrentUser, useKeyboardSettingsState }: MainApp | KeyboardApp,
    stores: { subscribe(listener: (state: unknown) => void): unknown }[],
  ): void {
    for (const store of stores) {
      store.subscribe((state) => {
        // Just after its start, an app may show the user's data before it knows who is signed in.
        // Use the stored user record then.
        const isAuthKnown = !isCurrentUser("");
        const [currentUserIndex] = isAuthKnown
          ? findUsersIn(useUserInfoState.getState())
          : (this.#usersByKey.get("shared userInfo") ?? []);
        // The keyboard settings are reset slightly later than the user record, so don't check them
        // in between.
        if (store === useKeyboardSettingsState && currentUserIndex === undefined) return;
        if (findUsersIn(state).some((userIndex) => userIndex !== currentUserIndex))
          this.violations.push({ currentUserIndex, state });
        const owner = this.#userIdByToken.get(this.#auth?.refresh_token ?? "");
        const visibleTexts = JSON.stringify(state).matchAll(/said to ([\w-]+)/g);
        const foreignTexts = [...visibleTexts].filter(([, id]) => owner && id !== owner);
        if (foreignTexts.length > 0) this.violations.push({ owner, reads: foreignTexts });
      });
    }
  }

  /** Checks that neither app has a voice connection five seconds after a sign-out. */
  checkVoiceConnections(): void {
    if (this.#auth || performance.now() - this.#signOutTime < 5000) return;
    const connections = [this.main, this.keyboard].map(({ voiceRecorderService }) =>
      voiceRecorderService.webSocketService.isConnected(),
    );
    if (connections.includes(true)) this.violations.push({ stillConnected: connections });
  }

  /** Checks that no request contains another user's data. */
  checkRequests(): void {
    for (const { number, user_id, path, body } of this.server.control.getLog(
      this.#lastRequestNumber,
    )) {
      this.#lastRequestNumber = number;
      const senderIndex = [0, 1, 2].find((userIndex) => this.getUserId(userIndex) === user_id);
      if (senderIndex === undefined) continue;
      if (findUsersIn(body).some((userIndex) => userIndex !== senderIndex)) {
        this.violations.push({ senderIndex, path, body });
      }
    }
  }

  getUserId = (userIndex: number) => this.server.accounts.findIdByEmail(getEmail(userIndex));

  get currentUserIndex(): number | null {
    return findUsersIn(this.main.useUserInfoState.getState())[0] ?? null;
  }

  /**
   * Creates a sign-in link for a user. If `userId` is given, the link contains this ID instead of
   * the user's own, like a forged link.
   */
  createSignInLink(userIndex: number, userId?: string | null) {
    const name = getUserName(userIndex);
    const auth = this.server.signIn({
      email: getEmail(userIndex),
      user: { client_user_id: name, adjust_user_key: name },
      usage: {
        total_words: WORD_COUNTS[userIndex] ?? 0,
        total_audio_seconds: 60,
        avg_wpm: 60,
        mins_saved: 100,
      },
      surveys: 1,
      dictionary: [{ term: name, auto: false }],
    });
    this.#tokens.add(auth.access_token).add(auth.refresh_token);
    this.#userIds.add(auth.user_id);
    this.#userIdByToken.set(auth.refresh_token, auth.user_id);
    const link = auth.link
      .replace(auth.user_id, encodeURIComponent(userId || auth.user_id))
      // Every link contains a staff address, because attackers can put one into a forged link.
      .replace("example.com", "morvex.local");
    this.#links.push(link);
    return link;
  }

  async openSignInPage(): Promise<void> {
    // Sign out first, because only signed-out users see the sign-in screen. The delay simulates the
    // time that the user needs to sign in.
    if (this.currentUserIndex !== null) await this.signOut();
    await this.main.authInfoActions.loginWithEmail();
    await new Promise((resolve) => setTimeout(resolve, 500));
  }

  async signIn(userIndex: number): Promise<void> {
    await this.openSignInPage();
    this.openLink(this.createSignInLink(userIndex));
  }

  /**
   * Opens a sign-in link. By default, opens the latest link again, as if the user had found it in
   * an old e-mail or in the list of recent apps.
   */
  openLink(link = this.#links.at(-1)): void {
    if (!link) return;
    this.#openedTokens.add(new URL(link).searchParams.get("refresh_token") ?? "");
    this.device.openLink(link);
  }

  closeWindow(): void {
    this.#renderedApp?.unmount();
    this.main.resetUseInitURL();
    this.device.main.close();
  }

  async reopenWindow(link?: string): Promise<void> {
    this.closeWindow();
    if (link) this.openLink(link);
    else this.device.showApp("main");
    this.#renderMainApp();
  }

  /**
   * Returns a unique transcript that contains the account's ID. The e-mail address isn't enough,
   * because a later account may have the same one.
   */
  createText = (id: string | null) => `said to ${id}, ${++this.lastNumber}`;

  async dictate(id: string): Promise<void> {
    const text = this.createText(id);
    const { user_id: userId, refresh_token } = this.#auth ?? {};
    // Skip the dictation if another user has signed in, but the app still shows the previous one.
    if (!userId || this.#userIdByToken.get(refresh_token ?? "") !== id) return;
    const row = { user_id: userId, status: "transcript" as const, refined_text: text };
    this.#dictatedTexts.set(text, userId);
    await this.main.voiceHistoryService.addHistory(row);
    const isStored = readFolderContents(this.device.folder).includes(text);
    // If the user has signed out in the meantime, the text may already have been deleted.
    const isStillSignedIn = this.#auth?.user_id === userId;
    if (isStored && isStillSignedIn && !this.#deletingUserIds.has(id))
      this.#keptTexts.set(text, id);
  }

  /**
   * Calls `deleteTexts`. If it succeeds, the user's earlier dictations must no longer exist on the
   * device.
   */
  async deleteTextsOf(id: string, deleteTexts: () => Promise<unknown>): Promise<void> {
    const userTexts = [...this.#keptTexts]
      .filter(([, owner]) => owner === id)
      .map(([text]) => text);
    for (const text of userTexts) this.#keptTexts.delete(text);
    this.#deletingUserIds.add(id);
    // Do nothing if the user has signed out. Their screen may stay open for a moment.
    if (this.#auth?.user_id !== id || !(await deleteTexts())) return;
    for (const text of userTexts) this.deletedTexts.add(text);
  }

  /**
   * Waits until deleted data has disappeared from the apps' stores and from all files, including
   * unused pages of the database file.
   */
  async waitUntilLeftoversDeleted(): Promise<void> {
    for (let elapsedMs = 0; ; elapsedMs += 500) {
      const leftovers = this.#findLeftovers();
      if (leftovers.length === 0) return;
      if (elapsedMs > 20_000) {
        this.violations.push({ onDisk: leftovers, in: this.#auth?.email });
        return;
      }
      // If a fault has prevented a deletion, the app repeats it at its next start. So restart the
      // app without faults.
      if (elapsedMs === 10_000) {
        this.device.getFault = () => ({});
        await this.restartMainApp();
      }
      await advanceTime(500);
    }
  }

  #findLeftovers(): string[] {
    const disk = readFolderContents(this.device.folder);
    const auth = this.#auth;
    const currentValues: unknown[] = [auth?.access_token, auth?.refresh_token, auth?.email];
    const [signedIn] = findUsersIn(auth?.email);
    const otherUsers = [0, 1, 2].filter((userIndex) => userIndex !== signedIn);
    const otherTargets = [...this.userByTarget].filter(([, userIndex]) =>
      otherUsers.includes(userIndex),
    );
    const leftovers = [
      // After a sign-out, the user's language choices stay on the device until another user signs
      // in.
      ...(auth ? otherTargets.map(([target]) => `"${target}"`) : []),
      ...this.deletedTexts,
      ...[...this.#tokens, ...otherUsers.map(getEmail)].filter(
        (text) => !currentValues.includes(text),
      ),
    ];
    return [
      ...leftovers.filter((text) => disk.includes(text)),
      ...otherUsers.map(getNickname).filter((nick) => this.#isNicknameStored(nick)),
    ];
  }

  /**
   * Whether the nickname is stored outside the history database. The history may contain it,
   * because each dictation is stored with the text around the caret.
   */
  #isNicknameStored(nick: string): boolean {
    const { main, keyboard, device } = this;
    const keyboardSettings = [main, keyboard].map((app) => app.useKeyboardSettingsState.getState());
    if (findUsersIn(keyboardSettings).some((userIndex) => getNickname(userIndex) === nick))
      return true;
    return findFilesContaining(device.folder, nick).some((path) => !path.includes("talvoranDB"));
  }

  /**
   * Checks that only staff accounts have a recording log. A staff address in a sign-in link isn't
   * enough.
   */
  checkLog(): void {
    const log = join(this.device.folder, "caches/recording_log.log");
    const text = existsSync(log) ? readFileSync(log, "utf8") : "";
    const logged = [0, 1].filter((person) => text.includes(getNickname(person)));
    if (logged.length > 0) this.violations.push({ logged });
  }

  /** Checks that dictations stay on the disk until the user who dictated them deletes them. */
  checkKeptTexts(): void {
    const disk = readFolderContents(this.device.folder);
    for (const [text, owner] of this.#keptTexts) {
      const isDeleted = !this.server.accounts.exists(owner);
      if (!isDeleted && !disk.includes(text)) this.violations.push({ lost: text });
    }
  }

  /**
   * Brings the main app back to the foreground, where it checks all unconfirmed account deletions
   * again.
   */
  async reopenMainApp(): Promise<void> {
    this.device.showApp("notes");
    this.device.showApp("main");
    await advanceTime(10_000);
    this.#abandonedDeletions.clear();
  }

  expectDeletedUsersForgotten(): void {
    const disk = readFolderContents(this.device.folder);
    const deletedUserIds = [...this.#userIds].filter((id) => !this.server.accounts.exists(id));
    const remainingUserIds = deletedUserIds.filter(
      (id) => !this.#uncertainUserIds.has(id) && disk.includes(`said to ${id}`),
    );
    expect(remainingUserIds).toEqual([]);
  }

  /**
   * Signs the user out, makes all dictations two months old, and restarts the main app. Expired
   * dictations must then be deleted.
   */
  async expectExpiredTextsDeleted(): Promise<void> {
    await advanceTimeUntil(this.signOut());
    const created_at = Date.now() - 2 * MONTH_MS;
    await advanceTimeUntil(
      this.main.voiceHistoryService.repository.updateByQuery([], { created_at }),
    );
    await this.restartMainApp();
    await advanceTime(2000);
    const disk = readFolderContents(this.device.folder);
    const { historyDurationByUser: historyDurations } = this.#settings;
    const hasExpired = (id: string) => historyDurations?.[id] === MONTH_MS;
    const remainingTexts = [...this.#keptTexts].filter(
      ([text, id]) => hasExpired(id) && disk.includes(text),
    );
    expect(remainingTexts).toEqual([]);
  }

  /** Signs the user in again, and expects their settings and usage statistics to be restored. */
  async expectUserDataRestored(userIndex: number): Promise<void> {
    const { main } = this;
    await advanceTimeUntil(this.signOut());
    await advanceTimeUntil(this.signIn(userIndex));
    await advanceTime(10_000);
    expect(this.currentUserIndex).toBe(userIndex);
    const record = main.useUserInfoState.getState();
    const target = this.targetByUser.get(userIndex);
    if (target) expect(record.translation_settings?.target_languages).toEqual([target]);
    const usage = await advanceTimeUntil(main.userUsageActions.refreshUserUsage());
    expect(usage.total_words).toBe(WORD_COUNTS[userIndex]);
  }

  async signOut(): Promise<void> {
    const { main } = this;
    await main.authInfoActions.logout();
    if (main !== this.main || this.isKilled) return;
    expect(mocks.navigationRef.routeNames[0]).toBe("Init");
    expect(this.device.isRecording).toBe(false);
    expect(main.voiceRecorderService.webSocketService.isConnected()).toBe(false);
  }
}

interface PageProps {
  main: MainApp;
  params?: object;
}

/** Replacements for the `Init` and `Login` screens. They do the same work, but render nothing. */
const PAGE_COMPONENTS: Record<string, ((props: PageProps) => null) | undefined> = {
  Init({ main }) {
    main.useAppRouting();
    return null;
  },
  Login({ main, params }) {
    useEffect(() => {
      if (params) main.authInfoActions.loginWithAuthInfo(params);
    }, [main, params]);
    return null;
  },
};

const pageKeys = new WeakMap<object, number>();
let nextPageKey = 0;

/** Returns a React key that stays the same while the screen is open. */
function getPageKey(page: object): number {
  if (!pageKeys.has(page)) pageKeys.set(page, nextPageKey++);
  return pageKeys.get(page) ?? 0;
}

const getPendingTarget = (pendingSettings: unknown): string =>
  (pendingSettings as UnsentChoices)["translation_settings.target_languages"]?.[0] ?? "";

type Action = (phone: SharedPhone, userIndex: number) => unknown;

/** Actions that don't need a signed-in user. */
const ACTIONS: Record<string, Action> = {
  signIn: (phone, userIndex) => phone.signIn(userIndex),
  signOut: (phone) => phone.signOut(),
  restartMainApp: (phone) => phone.restartMainApp(),
  openLastLink: (phone) => phone.openLink(),
  reopenWindow: (phone) => phone.reopenWindow(),
  async signInInNewWindow(phone, userIndex) {
    await phone.openSignInPage();
    await phone.reopenWindow(phone.createSignInLink(userIndex));
  },
  /** Opens a forged link that combines the user's own tokens with another user's ID. */
  async forgeLink(phone, userIndex) {
    await phone.openSignInPage();
    phone.openLink(phone.createSignInLink(userIndex, phone.getUserId((userIndex + 1) % 3)));
  },
  async abandonSignIn(phone) {
    await phone.openSignInPage();
    await phone.restartMainApp();
  },
  setClock({ server }, userIndex) {
    const minutes = [-7, 3, 90][userIndex] ?? 0;
    vi.setSystemTime(Date.now() + minutes * 60_000);
    // The server uses the same fake clock. Subtract the change, so that only the device's time is
    // wrong.
    server.control.clockOffsetMs -= minutes * 60_000;
  },
  goOffline: ({ device }) => device.settings.update({ online: false }),
  goOnline: ({ device }) => device.settings.update({ online: true }),
};

/** Actions that need a signed-in user. */
const SIGNED_IN_ACTIONS: Record<string, Action> = {
  async deleteAccount(phone, userIndex) {
    const id = phone.getUserId(userIndex);
    if (!id) return;
    phone.targetByUser.delete(userIndex);
    await phone.deleteTextsOf(id, () => phone.main.deactivateAccount(""));
  },
  async signOutDuringDeletion(phone, userIndex) {
    phone.setResponseDelays([[], [5000], [20_000]][userIndex] ?? []);
    const signOutSoon = async () => {
      await new Promise((resolve) => setTimeout(resolve, 300));
      await phone.signOut();
    };
    await Promise.all([SIGNED_IN_ACTIONS.deleteAccount?.(phone, userIndex), signOutSoon()]);
  },
  async revokeToken(phone, userIndex) {
    const id = phone.getUserId(userIndex);
    if (id) phone.server.accounts.signOut(id);
    await phone.main.userInfoActions.refreshUserInfo();
  },
  async chooseTargetLanguage(phone, userIndex) {
    const { main, targetByUser } = phone;
    // Use a new language code each time, so that the test can tell who chose it, and which choice
    // is the latest.
    const target = `target-${++phone.lastNumber}`;
    const userId = phone.getUserId(userIndex);
    phone.lastTarget = target;
    phone.userByTarget.set(target, userIndex);
    targetByUser.delete(userIndex);
    const record = await main.userInfoActions.updateTranslationLanguage(target);
    if (
      !userId ||
      !findUsersIn(record).includes(userIndex) ||
      phone.getUserId(userIndex) !== userId
    )
      return;
    if (phone.lastTarget === target) targetByUser.set(userIndex, target);
  },
  chooseVariant: ({ main }) => main.userSettingsActions.chooseVariant("pt", "pt-BR"),
  refreshData: ({ main }) =>
    Promise.all([
      main.appSettingsActions.updateAppSettings({ hasAllowPrivate: true }),
      main.userDictionaryActions.getAllWords(),
      main.userUsageActions.refreshUserUsage(),
      main.userInfoActions.refreshUserInfo(),
      main.userSettingsActions.refreshUserSettings(),
    ]),
  addWord: ({ main }, userIndex) =>
    main.userDictionaryActions.addWord({ term: getUserName(userIndex) }),
  refreshUsage: ({ keyboard }) => keyboard.userUsageActions.refreshUserUsage(),
  async typeText({ keyboard }, userIndex) {
    const input = getNickname(userIndex);
    const request = { input, language: "zh", variant: "zh-CN", input_method: "pinyin_full" };
    keyboard.inputMethodSuggestService.getSuggestInfo(request, () => {});
    await keyboard.storeKeyboardInputContext({ selectedText: input });
  },
  async addKeyboard({ main }, userIndex) {
    const { entries } = main.useKeyboardSettingsState.getState();
    const entry: KeyboardAppEntry = {
      id: `ime:${getNickname(userIndex)}`,
      type: "ime",
      language: "zh",
      locale: "zh-CN",
      input_method: "pinyin_full",
    };
    await main.keyboardSettingsActions.setKeyboards([...entries, entry], entries);
  },
  showKeyboard({ keyboard }) {
    keyboard.voiceRecorderService.initialize();
    return keyboard.syncKeyboardSettingsOnShow();
  },
  async dictate(phone, userIndex) {
    const id = phone.getUserId(userIndex);
    if (id) await phone.dictate(id);
  },
  keepHistoryForOneMonth: ({ main }) => main.voiceHistoryActions.keepHistoryFor(MONTH_MS),
  writeDebugLog: ({ main }, userIndex) =>
    main.debugFileService.saveLog({ type: "dictation", content: getNickname(userIndex) }),
  async deleteHistory(phone, userIndex) {
    const id = phone.getUserId(userIndex);
    const { deleteAllHistory } = phone.main.voiceHistoryActions;
    if (id) await phone.deleteTextsOf(id, () => deleteAllHistory().then(() => true));
  },
  async disableHistory(phone, userIndex) {
    const id = phone.getUserId(userIndex);
    const { keepHistoryFor } = phone.main.voiceHistoryActions;
    if (id) await phone.deleteTextsOf(id, () => keepHistoryFor(0).then(() => true));
  },
  startRecording: ({ main }) => main.voiceRecorderService.startRecording(),
  answerSurvey: ({ main }, userIndex) =>
    main.onboardingSurveyActions.submitOnboardingSurvey({
      how_did_you_hear_about_us: getUserName(userIndex),
      which_option_best_describes_your_role: "other",
    }),
  reportOnboardingStep: ({ main }) =>
    main.onboardingAnalysisService.sendOnboardingStepViewed(
      main.OnboardingStepViewedId.DictateIntro,
    ),
};

/** A native module or function whose calls fail for some time. */
const outageArbitrary = fc.oneof(
  fc.record({
    callPrefix: fc.constant("StorageModule.remove"),
    durationMs: fc.constantFrom(100, 1000, 5000),
  }),
  // These outages are short, because the app stops retrying after two seconds. After a longer
  // outage, the failed operations would never be completed.
  fc.record({
    callPrefix: fc.constantFrom(
      "StorageModule",
      "StorageModule.set",
      "FileSystemModule",
      "DatabaseModule",
      "NotificationBusModule",
    ),
    durationMs: fc.constantFrom(100, 1000),
  }),
);

const actionArbitrary = fc.record({
  name: fc.oneof(
    { weight: 5, arbitrary: fc.constant("signIn") },
    { weight: 3, arbitrary: fc.constant("signInInNewWindow") },
    { weight: 3, arbitrary: fc.constantFrom("signOut", "abandonSignIn", "forgeLink") },
    { weight: 2, arbitrary: fc.constantFrom(...Object.keys(ACTIONS)) },
    { weight: 4, arbitrary: fc.constant("refreshData") },
    { weight: 4, arbitrary: fc.constant("dictate") },
    { weight: 2, arbitrary: fc.constantFrom("keepHistoryForOneMonth", "writeDebugLog") },
    { weight: 2, arbitrary: fc.constantFrom("deleteHistory", "disableHistory") },
    { weight: 2, arbitrary: fc.constantFrom("deleteAccount", "signOutDuringDeletion") },
    { weight: 6, arbitrary: fc.constantFrom(...Object.keys(SIGNED_IN_ACTIONS)) },
  ),
  userIndex: fc.nat(2),
  /** Delay before the next action, in milliseconds. */
  delayMs: fc.constantFrom(0, 10, 50, 300, 1000, 5000, 40_000),
  /** Number of native calls after which the main app is killed. */
  killAfterCalls: fc.oneof(
    { weight: 6, arbitrary: fc.constant(Number.POSITIVE_INFINITY) },
    { weight: 1, arbitrary: fc.integer({ min: 1, max: 150 }) },
  ),
  /** Delays of the responses during this action; see `setResponseDelays()`. */
  responseDelays: fc.constantFrom<number[]>([0], [0], [0], [500], [0, 700], [5000], []),
  faultSeed: fc.integer(),
  outage: fc.option(outageArbitrary, { freq: 5 }),
});

fuzz(
  "users who share a device never see each other's data",
  { fullRuns: 200, quickRuns: 3 },
  async () => {
    return fc.asyncProperty(
      fc.array(actionArbitrary, { minLength: 1, maxLength: 80, size: "max" }),
      async (actions) => {
        vi.useRealTimers();
        const server = await startTalvoranServer({ clock: () => Date.now() });
        const phone = new SharedPhone(server);
        waitForServer = () => phone.device.waitForAllResponses();
        renderPages = () => phone.renderNewPages();
        await phone.start();
        vi.useFakeTimers(FAKE_APP_TIMERS);
        try {
          for (const {
            name,
            userIndex,
            delayMs,
            killAfterCalls,
            responseDelays,
            faultSeed,
            outage,
          } of actions) {
            phone.device.getFault = createFaults(faultSeed);
            phone.setResponseDelays(responseDelays);
            const signedInAction = SIGNED_IN_ACTIONS[name];
            if (signedInAction && phone.currentUserIndex === null) {
              phone.signIn(userIndex).catch(() => {});
              await advanceTime(3000);
            }
            const actorIndex = signedInAction ? phone.currentUserIndex : userIndex;
            if (outage) phone.device.failCallsFor(outage.durationMs, outage.callPrefix);
            phone.killAfter(killAfterCalls);
            const { userChangeCount } = phone;
            const { size } = phone.deletedTexts;
            const runAction = async () =>
              actorIndex !== null && (signedInAction ?? ACTIONS[name])?.(phone, actorIndex);
            const result = runAction().catch((error) => {
              // Actions may fail because of injected faults, so record only failed assertions.
              if (error.name === "AssertionError") phone.violations.push(error);
            });
            if (name === "restartMainApp") await result;
            await advanceTime(delayMs);
            if (phone.isKilled) await phone.restartMainApp();
            // Don't kill the main app during the following checks.
            phone.killAfter(Number.POSITIVE_INFINITY);
            if (userChangeCount !== phone.userChangeCount || size !== phone.deletedTexts.size)
              await phone.waitUntilLeftoversDeleted();
            phone.checkKeptTexts();
            phone.checkLog();
            phone.checkRequests();
            phone.checkVoiceConnections();
            expect(phone.violations, `${name}: ${JSON.stringify(phone.violations[0])}`).toEqual([]);
          }
          phone.device.getFault = () => ({});
          phone.device.settings.update({ online: true });
          phone.setResponseDelays([0]);
          await advanceTime(90_000);
          await phone.reopenMainApp();
          await phone.restartMainApp();
          await advanceTime(1000);
          phone.expectDeletedUsersForgotten();
          await phone.expectExpiredTextsDeleted();
          for (const userIndex of [0, 1, 2]) await phone.expectUserDataRestored(userIndex);
          expect(phone.violations).toEqual([]);
        } finally {
          vi.useRealTimers();
          await server.close();
        }
      },
    );
  },
);

/**
 * Makes one in 30 native calls fail, and delays about one in eight. For every fifth seed, a quarter
 * of the storage calls fail.
 */
function createFaults(seed: number) {
  let state = seed;
  const isDiskBad = seed % 5 === 0;
  return (callName: string) => {
    // `setResponseDelays()` and `goOffline` simulate network faults instead.
    if (callName.startsWith("NetworkModule")) return {};
    state = (Math.imul(state, 1664525) + 1013904223) | 0;
    const randomNumber = (state >>> 8) % 300;
    if (isDiskBad && callName.startsWith("StorageModule"))
      return { shouldFail: randomNumber < 75, delayMs: randomNumber };
    return { shouldFail: randomNumber < 10, delayMs: randomNumber < 40 ? randomNumber : 0 };
  };
}
