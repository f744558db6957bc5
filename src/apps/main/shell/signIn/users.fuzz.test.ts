// @vitest-environment jsdom
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import fc from "fast-check";
import { createElement, useEffect } from "react";
import { afterEach, expect, vi } from "vitest";
import type { HttpRequest } from "../../../../../phone/network";
import { FaultyPhone } from "../../../../../phone/testing/FaultyPhone";
import { filesWith, readFolder } from "../../../../../phone/testing/filesWith";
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
import type { Pages } from "../testing/Pages";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("../navigation/navigationRef", () => pages);
vi.mock("../../screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../../../../ui/overlays/GlobalActionSheet", () => ({
  GlobalActionSheet: { getState: () => null },
}));

const loadMain = async () => ({
  ...(await import("../startup/AppInit")),
  ...(await import("./authInfo")),
  ...(await import("./deactivate/deactivateAccount")),
  ...(await import("../firstRoute/useFirstRoute")),
  ...(await import("../testing/Pages")),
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

const MONTH = 30 * 24 * 60 * 60 * 1000;

/** Whatever belongs to a person names them, or has their figure. */
const NAMES = ["Ada-Byron", "Grace-Hopper", "Mary-Shelley"];
const FIGURES = [1111, 2222, 3333];
const nameOf = (person: number) => NAMES[person] ?? "";
/** As long as what the server is asked to complete. */
const nickOf = (person: number) => nameOf(person).toLowerCase().slice(0, 8);
/** One of them is of the staff, whose phones keep a log. */
const addressOf = (person: number) =>
  `${nameOf(person).toLowerCase()}@${person === 2 ? "morvex.local" : "example.com"}`;
const peopleIn = (value: unknown): number[] => {
  const text = JSON.stringify(value)?.toLowerCase() ?? "";
  return [0, 1, 2].filter(
    (person) => text.includes(nickOf(person)) || text.includes(`"total_words":${FIGURES[person]}`),
  );
};

const turn = () => new Promise((resolve) => setImmediate(resolve));

const setTimeoutForReal = setTimeout;
let served = async () => {};
let draw = () => {};

/** Lets time pass, with turns for the phone and the network. */
async function live(milliseconds: number): Promise<void> {
  const end = Date.now() + milliseconds;
  const isLong = milliseconds > 1000;
  do {
    for (let count = 0; count < 4; count++) await turn();
    await served();
    draw();
    // What the server says on a socket would seem old, and its clock wrong.
    if (isLong) await new Promise((resolve) => setTimeoutForReal(resolve, 1));
    vi.advanceTimersByTime(isLong ? 1000 : 10);
  } while (Date.now() < end);
}

/** Lets time pass until the work is done. */
async function during<Result>(work: Promise<Result>): Promise<Result> {
  let isDone = false;
  const end = () => {
    isDone = true;
  };
  work.then(end, end);
  for (let waits = 0; !isDone; waits++) {
    if (waits > 5000) throw new Error("This never ends.");
    await live(20);
  }
  return work;
}

/** One phone that changes hands, and what must hold whoever has it. */
class OnePhone {
  readonly phone = new FaultyPhone();
  main!: MainApp;
  keyboard!: KeyboardApp;
  /** What each last chose to translate into. */
  readonly targets = new Map<number, string>();
  lastChoice = "";
  /** Who has chosen each language. */
  readonly chosen = new Map<string, number>();
  #unsentTarget = "";
  readonly #noted = new Set<string>();
  /** Where two people have met. */
  readonly faults: unknown[] = [];
  /** Whom each stored key belongs to. */
  readonly #stored = new Map<string, number[]>();
  choices = 0;
  /** How often somebody else has come to be in. */
  changes = 0;
  /** Dictations that the disk has held, and whose they are. */
  readonly #kept = new Map<string, string>();
  /** All of them, and under which id the app has stored them. */
  readonly #said = new Map<string, string>();
  /** Whose words may go at any moment from now on: they have said so. */
  readonly #deleting = new Set<string>();
  /** Texts that nobody may find any more. */
  readonly gone = new Set<string>();
  readonly #tokens = new Set<string>();
  /** Whose account each way in leads to, whatever a link says. */
  readonly #owners = new Map<string, string>();
  /** Let in by a server that has not said a word of them. */
  #unheard = "";
  #outSince = 0;
  /** The request that closes an account, and how long its person is without an answer. */
  #asked = { request: 0, userId: "", until: 0 };
  readonly #accounts = new Set<string>();
  /** Whose account the server was asked to close, without an answer so far. */
  #closing = "";
  /** They have left after it got lost. */
  readonly #left = new Set<string>();
  /** So has the app that asked: nobody can ask for them any more. */
  readonly #unsure = new Set<string>();
  readonly #links: string[] = [];
  /** Of the links that people have opened. Each lets somebody in once. */
  readonly #opened = new Set<string>();
  #auth: AuthInfo | null = null;
  #settings: Partial<AppSettings> = {};
  #screens?: ReturnType<typeof renderHook>;
  #drawn: unknown;
  #stepsLeft = Number.POSITIVE_INFINITY;
  #seen = 0;

  constructor(readonly server: TalvoranServer) {
    this.phone.onStep = (app, step, args) => {
      if (step.startsWith("StorageModule")) this.#watchStorage(step, args);
      if (step === "NetworkModule.request") this.#watchRequest(...(args as [number, HttpRequest]));
      if (app === "main" && --this.#stepsLeft === 0) this.phone.connect("main");
    };
  }

  #watchRequest(request: number, { url }: HttpRequest): void {
    if (!url.endsWith("/user/delete_account")) return;
    const userId = this.#auth?.user_id ?? "";
    this.#asked = { request, userId, until: performance.now() + 29_000 };
  }

  /** When answers arrive from now on. */
  answerAfter(arrivals: number[]): void {
    this.phone.responseDelays = (request) => {
      const arrival = performance.now() + Math.min(...arrivals);
      if (request === this.#asked.request && arrival < this.#asked.until) {
        this.#asked.until = arrival;
      }
      return arrivals;
    };
  }

  /** What they have said here goes with their sign-out. */
  #takeAlong(userId: string): void {
    for (const [text, owner] of this.#said) {
      if (owner !== userId) continue;
      this.#kept.delete(text);
      this.gone.add(text);
    }
  }

  #watchStorage(step: string, args: unknown[]): void {
    const [store, change] = args as [string, Record<string, unknown> | string];
    if (step === "StorageModule.remove") {
      this.#stored.delete(`${store} ${change}`);
      if (change === "closing-account") this.#closing = "";
      if (change === "sign-in-unfinished") this.#unheard = "";
      if (change === "userInfo") {
        this.#forgetUnnoted();
        const userId = this.#auth?.user_id ?? "";
        const isAsked = userId === this.#asked.userId && performance.now() < this.#asked.until;
        if (isAsked || userId === this.#unheard) this.#takeAlong(userId);
        else if (this.#closing) this.#left.add(this.#closing);
        this.#auth = null;
        this.#outSince = performance.now();
      }
      // Nobody else may find it, so it is lost.
      if (change === "unsent-choices") {
        for (const [person, target] of this.targets) {
          if (target === this.#unsentTarget) this.targets.delete(person);
        }
      }
    }
    if (step !== "StorageModule.set") return;
    for (const [key, value] of Object.entries(change)) {
      this.#stored.set(`${store} ${key}`, peopleIn(value));
      if (key === "unsent-choices") {
        this.#unsentTarget = targetIn(value);
        this.#noted.add(this.#unsentTarget);
      }
      if (key === "closing-account") this.#closing = String(value);
      if (key === "closed-accounts") {
        for (const [text, userId] of this.#said) {
          if ((value as string[]).includes(userId)) this.#kept.delete(text);
        }
      }
      if (key === "sign-in-unfinished") this.#unheard = String(value);
      if (key === "app-settings") this.#settings = value as AppSettings;
      if (key === "userInfo") {
        const { auth, created_at } = value as UserInfo;
        if (created_at) this.#unheard = "";
        this.#watchSignIn(auth ?? null);
      }
    }
    const owned = [...this.#stored].filter(([, people]) => people.length > 0);
    const people = new Set(owned.flatMap(([, people]) => people));
    if (people.size > 1) this.faults.push({ stored: Object.fromEntries(owned) });
  }

  #lastId = "";

  #watchSignIn(auth: AuthInfo | null): void {
    const isNew = auth !== null && auth.refresh_token !== this.#auth?.refresh_token;
    this.#auth = auth;
    if (!isNew) return;
    if (!this.#opened.delete(auth.refresh_token ?? "")) {
      this.faults.push({ inWithoutLink: auth.email });
    }
    if (auth.user_id === this.#lastId) return;
    this.#lastId = auth.user_id;
    this.changes++;
    const { hasAllowPrivate, hasFinishOnboarding } = this.#settings;
    if (hasAllowPrivate || hasFinishOnboarding) this.faults.push({ hasLastConsent: auth.email });
  }

  async start(): Promise<void> {
    await this.phone.own.call("StorageModule", "set", [
      "shared",
      { TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: this.server.url },
    ]);
    this.phone.show("main");
    this.keyboard = await this.phone.run("keyboard", loadKeyboard);
    this.keyboard.resetOnAuthChange();
    this.keyboard.voiceRecorderService.initialize();
    const { useUserUsageState, useKeyboardSettingsState } = this.keyboard;
    this.#watch(this.keyboard, [useUserUsageState, useKeyboardSettingsState]);
    await this.openMain();
  }

  /** Also kills the one before. */
  async openMain(): Promise<void> {
    const { phone } = this;
    this.endAfter(Number.POSITIVE_INFINITY);
    for (const id of this.#left) this.#unsure.add(id);
    this.#forgetUnnoted();
    const main = await phone.run("main", loadMain);
    phone.main.start(["talvoran"]);
    this.#screens?.unmount();
    this.main = main;
    this.#watch(main, [
      main.useUserUsageState,
      main.useUserSettingsState,
      main.useKeyboardSettingsState,
      main.useUserDictionaryState,
      main.useVoiceHistoryState,
      main.useVoiceRecorderState,
    ]);
    this.#openWindow();
  }

  /** Choices that were made in the very moment of a sign-out or of the app's end. */
  #forgetUnnoted(): void {
    for (const [person, target] of this.targets) {
      if (!this.#noted.has(target)) this.targets.delete(person);
    }
  }

  /** The phone ends the main app in the middle of something. */
  endAfter(steps: number): void {
    this.#stepsLeft = steps;
  }

  get hasEnded(): boolean {
    return this.#stepsLeft <= 0;
  }

  #openWindow(): void {
    const { main } = this;
    pages.navigationRef = new main.Pages();
    this.#screens = renderHook(
      () => {},
      () => [
        createElement(main.AppInit, { key: "init" }),
        ...pages.navigationRef.routes.map((page) => {
          const Screen = SCREENS[page.name];
          return Screen && createElement(Screen, { main, ...page, key: keyOf(page) });
        }),
      ],
    );
  }

  /** The pages that others have opened meanwhile. */
  draw(): void {
    const { routes } = pages.navigationRef;
    if (routes === this.#drawn) return;
    this.#drawn = routes;
    this.#screens?.render();
  }

  #watch(
    { useUserInfoState, isCurrentUser, useKeyboardSettingsState }: MainApp | KeyboardApp,
    stores: { subscribe(listener: (state: unknown) => void): unknown }[],
  ): void {
    for (const store of stores) {
      store.subscribe((state) => {
        // An app that has just started may show what is theirs before it has read who they are.
        const hasLooked = !isCurrentUser("");
        const [person] = hasLooked
          ? peopleIn(useUserInfoState.getState())
          : (this.#stored.get("shared userInfo") ?? []);
        // Their keyboards go a moment after them.
        if (store === useKeyboardSettingsState && person === undefined) return;
        if (peopleIn(state).some((each) => each !== person)) this.faults.push({ person, state });
        const owner = this.#owners.get(this.#auth?.refresh_token ?? "");
        const heard = JSON.stringify(state).matchAll(/said to ([\w-]+)/g);
        const others = [...heard].filter(([, id]) => owner && id !== owner);
        if (others.length > 0) this.faults.push({ owner, reads: others });
      });
    }
  }

  /** Some time after a sign-out neither app speaks for anybody. */
  checkVoices(): void {
    if (this.#auth || performance.now() - this.#outSince < 5000) return;
    const voices = [this.main, this.keyboard].map(({ voiceRecorderService }) =>
      voiceRecorderService.webSocketService.isConnected(),
    );
    if (voices.includes(true)) this.faults.push({ stillConnected: voices });
  }

  /** No request tells the server of one person what belongs to another. */
  checkRequests(): void {
    for (const { number, user_id, path, body } of this.server.control.log(this.#seen)) {
      this.#seen = number;
      const asked = [0, 1, 2].find((person) => this.idOf(person) === user_id);
      if (asked === undefined) continue;
      if (peopleIn(body).some((person) => person !== asked)) {
        this.faults.push({ asked, path, body });
      }
    }
  }

  idOf = (person: number) => this.server.accounts.find(addressOf(person));

  get person(): number | null {
    return peopleIn(this.main.useUserInfoState.getState())[0] ?? null;
  }

  /** A link may name another account than its credential opens. */
  askForLink(person: number, userId?: string | null) {
    const name = nameOf(person);
    const signedIn = this.server.signIn({
      email: addressOf(person),
      user: { client_user_id: name, adjust_user_key: name },
      usage: {
        total_words: FIGURES[person] ?? 0,
        total_audio_seconds: 60,
        avg_wpm: 60,
        mins_saved: 100,
      },
      surveys: 1,
      dictionary: [{ term: name, auto: false }],
    });
    this.#tokens.add(signedIn.access_token).add(signedIn.refresh_token);
    this.#accounts.add(signedIn.user_id);
    this.#owners.set(signedIn.refresh_token, signedIn.user_id);
    const link = signedIn.link
      .replace(signedIn.user_id, encodeURIComponent(userId || signedIn.user_id))
      // Anybody can claim a staff address.
      .replace("example.com", "morvex.local");
    this.#links.push(link);
    return link;
  }

  async pressButton(): Promise<void> {
    // The page to sign in on is for those who are out, and takes them some time.
    if (this.person !== null) await this.signOut();
    await this.main.authInfoActions.loginWithEmail();
    await new Promise((resolve) => setTimeout(resolve, 500));
  }

  async signIn(person: number): Promise<void> {
    await this.pressButton();
    this.tapLink(this.askForLink(person));
  }

  /** Also one of the last person's, from a letter or the list of pages. */
  tapLink(link = this.#links.at(-1)): void {
    if (!link) return;
    this.#opened.add(new URL(link).searchParams.get("refresh_token") ?? "");
    this.phone.open(link);
  }

  closeWindow(): void {
    this.#screens?.unmount();
    this.main.resetUseInitURL();
    this.phone.main.close();
  }

  async openWindow(link?: string): Promise<void> {
    this.closeWindow();
    if (link) this.tapLink(link);
    else this.phone.show("main");
    this.#openWindow();
  }

  /** Of who is signed in. The text names the account: another one may have the same address later. */
  textOf = (id: string | null) => `said to ${id}, ${++this.choices}`;

  async say(id: string): Promise<void> {
    const text = this.textOf(id);
    const { user_id: userId, refresh_token } = this.#auth ?? {};
    // The next one may have come in while the app still shows this one.
    if (!userId || this.#owners.get(refresh_token ?? "") !== id) return;
    const row = { user_id: userId, status: "transcript" as const, refined_text: text };
    this.#said.set(text, userId);
    await this.main.voiceHistoryService.addHistory(row);
    const isThere = readFolder(this.phone.folder).includes(text);
    // They may have left meanwhile, and taken along what they have said.
    const isStillIn = this.#auth?.user_id === userId;
    if (isThere && isStillIn && !this.#deleting.has(id)) this.#kept.set(text, id);
  }

  /** Once that has ended, nobody may find what they have said so far. */
  async deleteAllOf(id: string, work: () => Promise<unknown>): Promise<void> {
    const theirs = [...this.#kept].filter(([, owner]) => owner === id).map(([text]) => text);
    for (const text of theirs) this.#kept.delete(text);
    this.#deleting.add(id);
    // Their page may still be there for a moment when they have left.
    if (this.#auth?.user_id !== id || !(await work())) return;
    for (const text of theirs) this.gone.add(text);
  }

  /** Reads every file, free pages of the database included, and what the apps still show. */
  async searchDisk(): Promise<void> {
    for (let passed = 0; ; passed += 500) {
      const found = this.#findLeftovers();
      if (found.length === 0) return;
      if (passed > 20_000) {
        this.faults.push({ onDisk: found, in: this.#auth?.email });
        return;
      }
      // What the phone has failed to remove goes at the next start that it does not spoil.
      if (passed === 10_000) {
        this.phone.trouble = () => ({});
        await this.openMain();
      }
      await live(500);
    }
  }

  #findLeftovers(): string[] {
    const disk = readFolder(this.phone.folder);
    const auth = this.#auth;
    const own: unknown[] = [auth?.access_token, auth?.refresh_token, auth?.email];
    const [signedIn] = peopleIn(auth?.email);
    const others = [0, 1, 2].filter((person) => person !== signedIn);
    const languages = [...this.chosen].filter(([, person]) => others.includes(person));
    const leftovers = [
      // They stay for who comes back next, unless that is somebody else.
      ...(auth ? languages.map(([target]) => `"${target}"`) : []),
      ...this.gone,
      ...[...this.#tokens, ...others.map(addressOf)].filter((text) => !own.includes(text)),
    ];
    return [
      ...leftovers.filter((text) => disk.includes(text)),
      ...others.map(nickOf).filter((nick) => this.#knows(nick)),
    ];
  }

  /** In a history it stands around the caret, and stays with its owner's words. */
  #knows(nick: string): boolean {
    const { main, keyboard, phone } = this;
    const lists = [main, keyboard].map((app) => app.useKeyboardSettingsState.getState());
    if (peopleIn(lists).some((person) => nickOf(person) === nick)) return true;
    return filesWith(phone.folder, nick).some((path) => !path.includes("talvoranDB"));
  }

  /** Only a staff account has a recording log, whatever its sign-in link says. */
  checkLog(): void {
    const log = join(this.phone.folder, "caches/recording_log.log");
    const text = existsSync(log) ? readFileSync(log, "utf8") : "";
    const logged = [0, 1].filter((person) => text.includes(nickOf(person)));
    if (logged.length > 0) this.faults.push({ logged });
  }

  /** What somebody has kept is there, whoever has deleted theirs. */
  checkKept(): void {
    const disk = readFolder(this.phone.folder);
    for (const [text, owner] of this.#kept) {
      const isClosed = !this.server.accounts.exists(owner);
      if (!isClosed && !disk.includes(text)) this.faults.push({ lost: text });
    }
  }

  /** The server is asked for all accounts once more of which it has told nothing. */
  async comeBack(): Promise<void> {
    this.phone.show("notes");
    this.phone.show("main");
    await live(10_000);
    this.#left.clear();
  }

  hasForgottenTheClosed(): void {
    const disk = readFolder(this.phone.folder);
    const closed = [...this.#accounts].filter((id) => !this.server.accounts.exists(id));
    const left = closed.filter((id) => !this.#unsure.has(id) && disk.includes(`said to ${id}`));
    expect(left).toEqual([]);
  }

  /** Two months go by, and the phone starts again, with nobody in. */
  async hasForgottenTheOld(): Promise<void> {
    await during(this.signOut());
    const created_at = Date.now() - 2 * MONTH;
    await during(this.main.voiceHistoryService.repository.updateByQuery([], { created_at }));
    await this.openMain();
    await live(2000);
    const disk = readFolder(this.phone.folder);
    const { historyDurationByUser: chosen } = this.#settings;
    const isOld = (id: string) => chosen?.[id] === MONTH;
    const left = [...this.#kept].filter(([text, id]) => isOld(id) && disk.includes(text));
    expect(left).toEqual([]);
  }

  /** Without trouble, somebody comes back to what was theirs. */
  async findsEverything(person: number): Promise<void> {
    const { main } = this;
    await during(this.signOut());
    await during(this.signIn(person));
    await live(10_000);
    expect(this.person).toBe(person);
    const record = main.useUserInfoState.getState();
    const target = this.targets.get(person);
    if (target) expect(record.translation_settings?.target_languages).toEqual([target]);
    const usage = await during(main.userUsageActions.refreshUserUsage());
    expect(usage.total_words).toBe(FIGURES[person]);
  }

  async signOut(): Promise<void> {
    const { main } = this;
    await main.authInfoActions.logout();
    if (main !== this.main || this.hasEnded) return;
    expect(pages.navigationRef.names[0]).toBe("Init");
    expect(this.phone.isRecording).toBe(false);
    expect(main.voiceRecorderService.webSocketService.isConnected()).toBe(false);
  }
}

interface PageProps {
  main: MainApp;
  params?: object;
}

/** What two pages do by themselves. Nobody draws them. */
const SCREENS: Record<string, ((props: PageProps) => null) | undefined> = {
  Init({ main }) {
    main.useFirstRoute();
    return null;
  },
  Login({ main, params }) {
    useEffect(() => {
      if (params) main.authInfoActions.loginWithAuthInfo(params);
    }, [main, params]);
    return null;
  },
};

const keys = new WeakMap<object, number>();
let keyCount = 0;

/** A page lives as long as it lies in the stack. */
function keyOf(page: object): number {
  if (!keys.has(page)) keys.set(page, keyCount++);
  return keys.get(page) ?? 0;
}

const targetIn = (unsent: unknown): string =>
  (unsent as UnsentChoices)["translation_settings.target_languages"]?.[0] ?? "";

type Deed = (phone: OnePhone, person: number) => unknown;

/** What needs nobody in the app. */
const DEEDS: Record<string, Deed> = {
  signIn: (phone, person) => phone.signIn(person),
  signOut: (phone) => phone.signOut(),
  kill: (phone) => phone.openMain(),
  tapOldLink: (phone) => phone.tapLink(),
  openWindow: (phone) => phone.openWindow(),
  async signInByNewWindow(phone, person) {
    await phone.pressButton();
    await phone.openWindow(phone.askForLink(person));
  },
  /** With one's own way in, and an id that somebody else is known by here. */
  async forgeLink(phone, person) {
    await phone.pressButton();
    phone.tapLink(phone.askForLink(person, phone.idOf((person + 1) % 3)));
  },
  async comeBackInVain(phone) {
    await phone.pressButton();
    await phone.openMain();
  },
  setClock({ server }, person) {
    const minutes = [-7, 3, 90][person] ?? 0;
    vi.setSystemTime(Date.now() + minutes * 60_000);
    // The server's is right.
    server.control.shift -= minutes * 60_000;
  },
  loseNetwork: ({ phone }) => phone.settings.change({ online: false }),
  findNetwork: ({ phone }) => phone.settings.change({ online: true }),
};

/** What the person does who is in it. */
const OWN_DEEDS: Record<string, Deed> = {
  async closeAccount(phone, person) {
    const id = phone.idOf(person);
    if (!id) return;
    phone.targets.delete(person);
    await phone.deleteAllOf(id, () => phone.main.deactivateAccount(""));
  },
  async leaveUnanswered(phone, person) {
    phone.answerAfter([[], [5000], [20_000]][person] ?? []);
    const leave = async () => {
      await new Promise((resolve) => setTimeout(resolve, 300));
      await phone.signOut();
    };
    await Promise.all([OWN_DEEDS.closeAccount?.(phone, person), leave()]);
  },
  async isRefused(phone, person) {
    const id = phone.idOf(person);
    if (id) phone.server.accounts.signOut(id);
    await phone.main.userInfoActions.refreshUserInfo();
  },
  async chooseTarget(phone, person) {
    const { main, targets } = phone;
    // A new one each time, so that it tells whose it is and whether it is the last.
    const target = `target-${++phone.choices}`;
    const account = phone.idOf(person);
    phone.lastChoice = target;
    phone.chosen.set(target, person);
    targets.delete(person);
    const record = await main.userInfoActions.updateTranslationLanguage(target);
    if (!account || !peopleIn(record).includes(person) || phone.idOf(person) !== account) return;
    if (phone.lastChoice === target) targets.set(person, target);
  },
  chooseVariant: ({ main }) => main.userSettingsActions.chooseVariant("pt", "pt-BR"),
  lookAround: ({ main }) =>
    Promise.all([
      main.appSettingsActions.updateAppSettings({ hasAllowPrivate: true }),
      main.userDictionaryActions.getAllWords(),
      main.userUsageActions.refreshUserUsage(),
      main.userInfoActions.refreshUserInfo(),
      main.userSettingsActions.refreshUserSettings(),
    ]),
  addWord: ({ main }, person) => main.userDictionaryActions.addWord({ term: nameOf(person) }),
  dictated: ({ keyboard }) => keyboard.userUsageActions.refreshUserUsage(),
  async typed({ keyboard }, person) {
    const input = nickOf(person);
    const request = { input, language: "zh", variant: "zh-CN", input_method: "pinyin_full" };
    keyboard.inputMethodSuggestService.getSuggestInfo(request, () => {});
    await keyboard.storeKeyboardInputContext({ selectedText: input });
  },
  async addKeyboard({ main }, person) {
    const { entries } = main.useKeyboardSettingsState.getState();
    const entry: KeyboardAppEntry = {
      id: `ime:${nickOf(person)}`,
      type: "ime",
      language: "zh",
      locale: "zh-CN",
      input_method: "pinyin_full",
    };
    await main.keyboardSettingsActions.setKeyboards([...entries, entry], entries);
  },
  showKeyboard({ keyboard }) {
    keyboard.voiceRecorderService.initialize();
    return keyboard.syncKeyboardSettingsAtShowing();
  },
  async said(phone, person) {
    const id = phone.idOf(person);
    if (id) await phone.say(id);
  },
  keepOneMonth: ({ main }) => main.voiceHistoryActions.keepHistoryFor(MONTH),
  isLogged: ({ main }, person) =>
    main.debugFileService.saveLog({ type: "dictation", content: nickOf(person) }),
  async deleteAll(phone, person) {
    const id = phone.idOf(person);
    const { deleteAllHistory } = phone.main.voiceHistoryActions;
    if (id) await phone.deleteAllOf(id, () => deleteAllHistory().then(() => true));
  },
  async keepNothing(phone, person) {
    const id = phone.idOf(person);
    const { keepHistoryFor } = phone.main.voiceHistoryActions;
    if (id) await phone.deleteAllOf(id, () => keepHistoryFor(0).then(() => true));
  },
  record: ({ main }) => main.voiceRecorderService.startRecording(),
  answerSurvey: ({ main }, person) =>
    main.onboardingSurveyActions.submitOnboardingSurvey({
      how_did_you_hear_about_us: nameOf(person),
      which_option_best_describes_your_role: "other",
    }),
  goOn: ({ main }) =>
    main.onboardingAnalysisService.sendOnboardingStepViewed(
      main.OnboardingStepViewedId.DictateIntro,
    ),
};

/** A part of the phone that fails for a while, in milliseconds. */
const outage = fc.oneof(
  fc.record({
    step: fc.constant("StorageModule.remove"),
    lasts: fc.constantFrom(100, 1000, 5000),
  }),
  // If these fail for longer than the retries take, what they should do stays undone.
  fc.record({
    step: fc.constantFrom(
      "StorageModule",
      "StorageModule.set",
      "FileSystemModule",
      "DatabaseModule",
      "NotificationBusModule",
    ),
    lasts: fc.constantFrom(100, 1000),
  }),
);

const deed = fc.record({
  name: fc.oneof(
    { weight: 5, arbitrary: fc.constant("signIn") },
    { weight: 3, arbitrary: fc.constant("signInByNewWindow") },
    { weight: 3, arbitrary: fc.constantFrom("signOut", "comeBackInVain", "forgeLink") },
    { weight: 2, arbitrary: fc.constantFrom(...Object.keys(DEEDS)) },
    { weight: 4, arbitrary: fc.constant("lookAround") },
    { weight: 4, arbitrary: fc.constant("said") },
    { weight: 2, arbitrary: fc.constantFrom("keepOneMonth", "isLogged") },
    { weight: 2, arbitrary: fc.constantFrom("deleteAll", "keepNothing") },
    { weight: 2, arbitrary: fc.constantFrom("closeAccount", "leaveUnanswered") },
    { weight: 6, arbitrary: fc.constantFrom(...Object.keys(OWN_DEEDS)) },
  ),
  person: fc.nat(2),
  /** Until the next one begins, in milliseconds. */
  wait: fc.constantFrom(0, 10, 50, 300, 1000, 5000, 40_000),
  /** After so many steps of the phone it ends the app. */
  ends: fc.oneof(
    { weight: 6, arbitrary: fc.constant(Number.POSITIVE_INFINITY) },
    { weight: 1, arbitrary: fc.integer({ min: 1, max: 150 }) },
  ),
  /** When answers arrive that come meanwhile; once for each number. */
  arrivals: fc.constantFrom<number[]>([0], [0], [0], [500], [0, 700], [5000], []),
  troubles: fc.integer(),
  outage: fc.option(outage, { freq: 5 }),
});

fuzz("nobody meets what belongs to another", { all: 200, share: 3 }, async () => {
  return fc.asyncProperty(
    fc.array(deed, { minLength: 1, maxLength: 80, size: "max" }),
    async (deeds) => {
      vi.useRealTimers();
      const server = await startTalvoranServer({ clock: () => Date.now() });
      const phone = new OnePhone(server);
      served = () => phone.phone.allResponded();
      draw = () => phone.draw();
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
        for (const { name, person, wait, ends, arrivals, troubles, outage } of deeds) {
          phone.phone.trouble = troubled(troubles);
          phone.answerAfter(arrivals);
          const own = OWN_DEEDS[name];
          if (own && phone.person === null) {
            phone.signIn(person).catch(() => {});
            await live(3000);
          }
          const who = own ? phone.person : person;
          if (outage) phone.phone.failFor(outage.lasts, outage.step);
          phone.endAfter(ends);
          const { changes } = phone;
          const { size } = phone.gone;
          const run = async () => who !== null && (own ?? DEEDS[name])?.(phone, who);
          const result = run().catch((error) => {
            // What the phone does not do is no fault of the app's.
            if (error.name === "AssertionError") phone.faults.push(error);
          });
          if (name === "kill") await result;
          await live(wait);
          if (phone.hasEnded) await phone.openMain();
          // Nobody would open it again after the search.
          phone.endAfter(Number.POSITIVE_INFINITY);
          if (changes !== phone.changes || size !== phone.gone.size) await phone.searchDisk();
          phone.checkKept();
          phone.checkLog();
          phone.checkRequests();
          phone.checkVoices();
          expect(phone.faults, `${name}: ${JSON.stringify(phone.faults[0])}`).toEqual([]);
        }
        phone.phone.trouble = () => ({});
        phone.phone.settings.change({ online: true });
        phone.answerAfter([0]);
        await live(90_000);
        await phone.comeBack();
        await phone.openMain();
        await live(1000);
        phone.hasForgottenTheClosed();
        await phone.hasForgottenTheOld();
        for (const person of [0, 1, 2]) await phone.findsEverything(person);
        expect(phone.faults).toEqual([]);
      } finally {
        vi.useRealTimers();
        await server.close();
      }
    },
  );
});

/** One step of the phone in thirty fails, and one in ten takes its time; some phones have a bad disk. */
function troubled(seed: number) {
  let state = seed;
  const isDiskBad = seed % 5 === 0;
  return (step: string) => {
    // The network has troubles of its own.
    if (step.startsWith("NetworkModule")) return {};
    state = (Math.imul(state, 1664525) + 1013904223) | 0;
    const chance = (state >>> 8) % 300;
    if (isDiskBad && step.startsWith("StorageModule")) return { fails: chance < 75, delay: chance };
    return { fails: chance < 10, delay: chance < 40 ? chance : 0 };
  };
}
