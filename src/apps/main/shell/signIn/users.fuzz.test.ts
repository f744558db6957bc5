// @vitest-environment jsdom
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import fc from "fast-check";
import { createElement, useEffect } from "react";
import { afterEach, expect, vi } from "vitest";
import type { HttpRequest } from "../../../../../phone/network";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { findFilesContaining, readFolder } from "../../../../../phone/testing/findFilesContaining";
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
  ...(await import("../../../keyboard/startup/resetOnAuthChange")),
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
 * The names and word counts of three users. All data of a user contains one of them, so that the
 * test recognises it anywhere.
 */
const USER_NAMES = ["Ada-Byron", "Grace-Hopper", "Mary-Shelley"];
const WORD_COUNTS = [1111, 2222, 3333];
const getUserName = (userIndex: number) => USER_NAMES[userIndex] ?? "";
/** Short enough that the keyboard requests suggestions for it. */
const getNickname = (userIndex: number) => getUserName(userIndex).toLowerCase().slice(0, 8);
/** The third user has a staff address, because only staff accounts write a recording log. */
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

/** Advances the fake clock, and lets the device and the server work in between. */
async function advanceTime(milliseconds: number): Promise<void> {
  const endTime = Date.now() + milliseconds;
  const isLong = milliseconds > 1000;
  do {
    for (let turn = 0; turn < 4; turn++) await waitForNextTurn();
    await waitForServer();
    renderPages();
    // WebSocket messages need real time. Otherwise, they would arrive too late by the fake clock.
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

/** A device that three users share, with the rules that must always hold. */
class SharedPhone {
  readonly device = new FaultyPhone();
  main!: MainApp;
  keyboard!: KeyboardApp;
  /** The translation language that each user has chosen last. */
  readonly targetByUser = new Map<number, string>();
  lastTarget = "";
  /** The user who has chosen each translation language. */
  readonly userByTarget = new Map<string, number>();
  #pendingTarget = "";
  readonly #storedTargets = new Set<string>();
  /**
   * Violations of the rules, such as a store with one user's data while another user is signed in.
   */
  readonly violations: unknown[] = [];
  /** The users whose data each storage key contains. */
  readonly #usersByKey = new Map<string, number[]>();
  lastNumber = 0;
  /** How often a different user has signed in. */
  userChangeCount = 0;
  /** Dictations that must stay on the disk, with the ID of their user. */
  readonly #keptTexts = new Map<string, string>();
  /** All dictations, with the user ID under which the app has stored them. */
  readonly #dictatedTexts = new Map<string, string>();
  /**
   * Users who have deleted their texts or their account, so that new texts may disappear at any
   * time.
   */
  readonly #deletingUserIds = new Set<string>();
  /** Texts that must no longer exist on the device. */
  readonly deletedTexts = new Set<string>();
  readonly #tokens = new Set<string>();
  /** The account that each refresh token belongs to, whatever user ID the link contains. */
  readonly #userIdByToken = new Map<string, string>();
  /** The ID of a user whom the server hasn't verified. */
  #unconfirmedUserId = "";
  #signOutTime = 0;
  /** The latest request to delete an account, and the time until which it is in flight. */
  #deletionRequest = { requestId: 0, userId: "", deadline: 0 };
  readonly #userIds = new Set<string>();
  /** The user whose account deletion the server hasn't confirmed. */
  #pendingDeletionId = "";
  /** Users who have signed out after the response to their account deletion was lost. */
  readonly #abandonedDeletions = new Set<string>();
  /**
   * Users of `#abandonedDeletions` whose credentials were lost when the app ended, so that it can
   * no longer ask the server about their accounts.
   */
  readonly #uncertainUserIds = new Set<string>();
  readonly #links: string[] = [];
  /** The refresh tokens of links that the user has opened. Each allows only one sign-in. */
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
   * Sets the delays of all following responses. With two numbers, each response arrives twice; with
   * none, it never arrives.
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

  /** The user's dictations on this device must be deleted with the sign-out. */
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
      // Pending settings are deleted with the user's other data, so this choice is lost.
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
    this.device.show("main");
    this.keyboard = await this.device.loadInApp("keyboard", loadKeyboard);
    this.keyboard.resetOnAuthChange();
    this.keyboard.voiceRecorderService.initialize();
    const { useUserUsageState, useKeyboardSettingsState } = this.keyboard;
    this.#checkStores(this.keyboard, [useUserUsageState, useKeyboardSettingsState]);
    await this.restartMainApp();
  }

  /** Starts the main app again. A running one is killed. */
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
   * Ignores choices that were interrupted by a sign-out or by the end of the app before they were
   * stored.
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

  /** Renders the pages that have opened since the last call. */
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
        // Just after its start, an app may show the user's data before it has read who is signed
        // in.
        const isAuthKnown = !isCurrentUser("");
        const [currentUserIndex] = isAuthKnown
          ? findUsersIn(useUserInfoState.getState())
          : (this.#usersByKey.get("shared userInfo") ?? []);
        // The keyboard settings are reset a moment after the user record.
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

  /** Five seconds after a sign-out, neither app may have a voice connection. */
  checkVoiceConnections(): void {
    if (this.#auth || performance.now() - this.#signOutTime < 5000) return;
    const connections = [this.main, this.keyboard].map(({ voiceRecorderService }) =>
      voiceRecorderService.webSocketService.isConnected(),
    );
    if (connections.includes(true)) this.violations.push({ stillConnected: connections });
  }

  /** No request of one user may contain data of another. */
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

  getUserId = (userIndex: number) => this.server.accounts.findByEmail(getEmail(userIndex));

  get currentUserIndex(): number | null {
    return findUsersIn(this.main.useUserInfoState.getState())[0] ?? null;
  }

  /**
   * Creates a sign-in link for a user. With `userId`, the link claims to be for that account
   * instead.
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
      // Anyone can claim a staff address.
      .replace("example.com", "morvex.local");
    this.#links.push(link);
    return link;
  }

  async openSignInPage(): Promise<void> {
    // Only signed-out users see the sign-in page, and they need some time for it.
    if (this.currentUserIndex !== null) await this.signOut();
    await this.main.authInfoActions.loginWithEmail();
    await new Promise((resolve) => setTimeout(resolve, 500));
  }

  async signIn(userIndex: number): Promise<void> {
    await this.openSignInPage();
    this.openLink(this.createSignInLink(userIndex));
  }

  /**
   * Opens a sign-in link. By default, it opens the latest one again, which may be from the previous
   * user's e-mail or from the list of recent apps.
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
    else this.device.show("main");
    this.#renderMainApp();
  }

  /**
   * Returns a unique text. It contains the account's ID, because a later account may have the same
   * e-mail address.
   */
  createText = (id: string | null) => `said to ${id}, ${++this.lastNumber}`;

  async dictate(id: string): Promise<void> {
    const text = this.createText(id);
    const { user_id: userId, refresh_token } = this.#auth ?? {};
    // The next user may have signed in while the app still shows the previous one.
    if (!userId || this.#userIdByToken.get(refresh_token ?? "") !== id) return;
    const row = { user_id: userId, status: "transcript" as const, refined_text: text };
    this.#dictatedTexts.set(text, userId);
    await this.main.voiceHistoryService.addHistory(row);
    const isStored = readFolder(this.device.folder).includes(text);
    // The user may have signed out in the meantime, which can delete their texts.
    const isStillSignedIn = this.#auth?.user_id === userId;
    if (isStored && isStillSignedIn && !this.#deletingUserIds.has(id))
      this.#keptTexts.set(text, id);
  }

  /**
   * Runs `deleteTexts`. If it succeeds, the user's earlier dictations must no longer exist on the
   * device.
   */
  async deleteTextsOf(id: string, deleteTexts: () => Promise<unknown>): Promise<void> {
    const userTexts = [...this.#keptTexts]
      .filter(([, owner]) => owner === id)
      .map(([text]) => text);
    for (const text of userTexts) this.#keptTexts.delete(text);
    this.#deletingUserIds.add(id);
    // The page of a user who has signed out may stay open for a moment.
    if (this.#auth?.user_id !== id || !(await deleteTexts())) return;
    for (const text of userTexts) this.deletedTexts.add(text);
  }

  /**
   * Waits until deleted data has disappeared from all files, including free pages of the database,
   * and from the apps' stores.
   */
  async waitUntilLeftoversDeleted(): Promise<void> {
    for (let elapsedMs = 0; ; elapsedMs += 500) {
      const leftovers = this.#findLeftovers();
      if (leftovers.length === 0) return;
      if (elapsedMs > 20_000) {
        this.violations.push({ onDisk: leftovers, in: this.#auth?.email });
        return;
      }
      // Data that couldn't be deleted because of a fault is deleted at the next start without
      // faults.
      if (elapsedMs === 10_000) {
        this.device.getFault = () => ({});
        await this.restartMainApp();
      }
      await advanceTime(500);
    }
  }

  #findLeftovers(): string[] {
    const disk = readFolder(this.device.folder);
    const auth = this.#auth;
    const currentValues: unknown[] = [auth?.access_token, auth?.refresh_token, auth?.email];
    const [signedIn] = findUsersIn(auth?.email);
    const otherUsers = [0, 1, 2].filter((userIndex) => userIndex !== signedIn);
    const otherTargets = [...this.userByTarget].filter(([, userIndex]) =>
      otherUsers.includes(userIndex),
    );
    const leftovers = [
      // The choices of a signed-out user stay on the device until another user signs in.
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
   * Whether the nickname is stored anywhere but in the history. There, it may be part of the text
   * around the caret, which stays with the user's dictations.
   */
  #isNicknameStored(nick: string): boolean {
    const { main, keyboard, device } = this;
    const keyboardSettings = [main, keyboard].map((app) => app.useKeyboardSettingsState.getState());
    if (findUsersIn(keyboardSettings).some((userIndex) => getNickname(userIndex) === nick))
      return true;
    return findFilesContaining(device.folder, nick).some((path) => !path.includes("talvoranDB"));
  }

  /** Only a staff account may have a recording log, whatever address its sign-in link contains. */
  checkLog(): void {
    const log = join(this.device.folder, "caches/recording_log.log");
    const text = existsSync(log) ? readFileSync(log, "utf8") : "";
    const logged = [0, 1].filter((person) => text.includes(getNickname(person)));
    if (logged.length > 0) this.violations.push({ logged });
  }

  /** Dictations must stay on the disk until their own user deletes them. */
  checkKeptTexts(): void {
    const disk = readFolder(this.device.folder);
    for (const [text, owner] of this.#keptTexts) {
      const isDeleted = !this.server.accounts.exists(owner);
      if (!isDeleted && !disk.includes(text)) this.violations.push({ lost: text });
    }
  }

  /** Returns to the main app, which then checks all unconfirmed account deletions again. */
  async reopenMainApp(): Promise<void> {
    this.device.show("notes");
    this.device.show("main");
    await advanceTime(10_000);
    this.#abandonedDeletions.clear();
  }

  expectDeletedUsersForgotten(): void {
    const disk = readFolder(this.device.folder);
    const deletedUserIds = [...this.#userIds].filter((id) => !this.server.accounts.exists(id));
    const remainingUserIds = deletedUserIds.filter(
      (id) => !this.#uncertainUserIds.has(id) && disk.includes(`said to ${id}`),
    );
    expect(remainingUserIds).toEqual([]);
  }

  /** Signs out and lets two months pass. At the next start, expired dictations must be deleted. */
  async expectExpiredTextsDeleted(): Promise<void> {
    await advanceTimeUntil(this.signOut());
    const created_at = Date.now() - 2 * MONTH_MS;
    await advanceTimeUntil(
      this.main.voiceHistoryService.repository.updateByQuery([], { created_at }),
    );
    await this.restartMainApp();
    await advanceTime(2000);
    const disk = readFolder(this.device.folder);
    const { historyDurationByUser: historyDurations } = this.#settings;
    const hasExpired = (id: string) => historyDurations?.[id] === MONTH_MS;
    const remainingTexts = [...this.#keptTexts].filter(
      ([text, id]) => hasExpired(id) && disk.includes(text),
    );
    expect(remainingTexts).toEqual([]);
  }

  /** Without faults, a returning user must find their own data again. */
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

/** What `Init` and `Login` do without being rendered. */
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

/** Returns a React key that stays the same for as long as the page is open. */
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
  /** Opens a link with the user's own tokens, but with the ID of another user of this device. */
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
    // The server's clock stays right.
    server.control.clockOffsetMs -= minutes * 60_000;
  },
  goOffline: ({ device }) => device.settings.update({ online: false }),
  goOnline: ({ device }) => device.settings.update({ online: true }),
};

/** Actions of the signed-in user. */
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
    // A new language each time, so that the test recognises the user and the latest choice.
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

/** A native module or call that fails for some time. */
const outageArbitrary = fc.oneof(
  fc.record({
    callPrefix: fc.constant("StorageModule.remove"),
    durationMs: fc.constantFrom(100, 1000, 5000),
  }),
  // These calls fail only briefly. If they failed for longer than the app retries them, their work
  // would stay undone.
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
  /** The number of native calls after which the main app is killed. */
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
        vi.useFakeTimers({
          toFake: [
            "Date",
            "performance",
            "setTimeout",
            "clearTimeout",
            "setInterval",
            "clearInterval",
          ],
        });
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
            if (outage) phone.device.failFor(outage.durationMs, outage.callPrefix);
            phone.killAfter(killAfterCalls);
            const { userChangeCount } = phone;
            const { size } = phone.deletedTexts;
            const runAction = async () =>
              actorIndex !== null && (signedInAction ?? ACTIONS[name])?.(phone, actorIndex);
            const result = runAction().catch((error) => {
              // Actions may fail because of injected faults, so only failed assertions count.
              if (error.name === "AssertionError") phone.violations.push(error);
            });
            if (name === "restartMainApp") await result;
            await advanceTime(delayMs);
            if (phone.isKilled) await phone.restartMainApp();
            // The main app must keep running during the following checks.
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
 * Makes one native call in 30 fail, and delays about one in eight. With every fifth seed, a quarter
 * of the storage calls fail.
 */
function createFaults(seed: number) {
  let state = seed;
  const isDiskBad = seed % 5 === 0;
  return (callName: string) => {
    // Responses have their own delays, and `goOffline` cuts the connection.
    if (callName.startsWith("NetworkModule")) return {};
    state = (Math.imul(state, 1664525) + 1013904223) | 0;
    const randomNumber = (state >>> 8) % 300;
    if (isDiskBad && callName.startsWith("StorageModule"))
      return { shouldFail: randomNumber < 75, delayMs: randomNumber };
    return { shouldFail: randomNumber < 10, delayMs: randomNumber < 40 ? randomNumber : 0 };
  };
}
