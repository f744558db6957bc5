// @vitest-environment jsdom
import fc from "fast-check";
import { createElement } from "react";
import { afterEach, expect, vi } from "vitest";
import { mountHook } from "../../../../../phone/testing/mountHook";
import { RoughPhone } from "../../../../../phone/testing/RoughPhone";
import { storm } from "../../../../../phone/testing/storm";
import {
  startTalvoranServer,
  type TalvoranServer,
} from "../../../../../server/startTalvoranServer";
import type { UnsentChoices } from "../../../../foundation/native/stored/UnsentChoices";
import type { Pages } from "../testing/Pages";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("../navigation/navigationRef", () => pages);
vi.mock("../../screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../../../../ui/overlays/GlobalActionSheet", () => ({ GlobalActionSheet: {} }));

const loadMain = async () => ({
  ...(await import("../startup/AppInit")),
  ...(await import("./authInfo")),
  ...(await import("./removeAccount")),
  ...(await import("../testing/Pages")),
  ...(await import("../../../../foundation/storage/localStorageService")),
  ...(await import("../../../../services/account/reports/onboardingAnalysisService")),
  ...(await import("../../../../services/account/reports/onboardingStepNames")),
  ...(await import("../../../../services/account/survey/onboardingSurveyActions")),
  ...(await import("../../../../services/person/personChanges")),
  ...(await import("../../../../services/account/dictionary/userDictionaryState")),
  ...(await import("../../../../services/account/userInfoState")),
  ...(await import("../../../../services/account/userSettingsState")),
  ...(await import("../../../../services/account/usage/userUsageState")),
  ...(await import("../../../../services/history/voiceHistoryService")),
  ...(await import("../../../../services/history/voiceHistoryState")),
  ...(await import("../../../../services/voice/voiceRecorderService")),
  ...(await import("../../../../services/voice/voiceRecorderStore")),
});
const loadKeyboard = async () => ({
  ...(await import("../../../keyboard/startup/followPerson")),
  ...(await import("../../../../services/person/personChanges")),
  ...(await import("../../../../services/account/userInfoState")),
  ...(await import("../../../../services/account/usage/userUsageState")),
  ...(await import("../../../../services/voice/keyboardInputContext")),
});

type MainApp = Awaited<ReturnType<typeof loadMain>>;
type KeyboardApp = Awaited<ReturnType<typeof loadKeyboard>>;

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/** Whatever belongs to a person names them, or has their figure. */
const NAMES = ["Ada-Byron", "Grace-Hopper", "Mary-Shelley"];
const FIGURES = [1111, 2222, 3333];
const nameOf = (person: number) => NAMES[person] ?? "";
const peopleIn = (value: unknown): number[] => {
  const text = JSON.stringify(value)?.toLowerCase() ?? "";
  return [0, 1, 2].filter(
    (person) =>
      text.includes(nameOf(person).toLowerCase()) ||
      text.includes(`"total_words":${FIGURES[person]}`),
  );
};

const turn = () => new Promise((resolve) => setImmediate(resolve));

const setTimeoutForReal = setTimeout;
let served = async () => {};

/** Lets time pass, with turns for the phone and the network. */
async function live(milliseconds: number): Promise<void> {
  const end = Date.now() + milliseconds;
  const isLong = milliseconds > 1000;
  do {
    for (let count = 0; count < 4; count++) await turn();
    await served();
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
  readonly phone = new RoughPhone();
  main!: MainApp;
  keyboard!: KeyboardApp;
  /** What each last chose to translate into. */
  readonly targets = new Map<number, string>();
  lastChoice = "";
  #unsentTarget = "";
  /** Where two people have met. */
  readonly faults: unknown[] = [];
  /** Whom each stored key belongs to. */
  readonly #stored = new Map<string, number[]>();
  choices = 0;
  #unmount = () => {};
  #seen = 0;

  constructor(readonly server: TalvoranServer) {
    this.phone.onStep = (_app, step, args) => {
      const [store, change] = args as [string, Record<string, unknown> | string];
      if (step === "StorageModule.remove") {
        this.#stored.delete(`${store} ${change}`);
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
        if (key === "unsent-choices") this.#unsentTarget = targetIn(value);
      }
      const owned = [...this.#stored].filter(([, people]) => people.length > 0);
      const people = new Set(owned.flatMap(([, people]) => people));
      if (people.size > 1) this.faults.push({ stored: Object.fromEntries(owned) });
    };
  }

  async start(): Promise<void> {
    await this.phone.own.call("StorageModule", "set", [
      "shared",
      { TALVORAN_CLIENT__COMMON__CUSTOM_API_HOST: this.server.url },
    ]);
    this.phone.show("main");
    this.keyboard = await this.phone.run("keyboard", loadKeyboard);
    this.keyboard.followPerson();
    this.#watch(this.keyboard, [this.keyboard.useUserUsageState]);
    await this.openMain();
  }

  /** Also kills the one before. */
  async openMain(): Promise<void> {
    const { phone } = this;
    const main = await phone.run("main", loadMain);
    this.#unmount();
    this.main = main;
    pages.navigationRef = new main.Pages();
    this.#watch(main, [
      main.useUserUsageState,
      main.useUserSettingsState,
      main.useUserDictionaryState,
      main.useVoiceHistoryState,
      main.useVoiceRecorderState,
    ]);
    const { unmount } = mountHook(
      () => {},
      () => createElement(main.AppInit),
    );
    this.#unmount = unmount;
  }

  #watch(
    { useUserInfoState, isOfPerson }: Pick<MainApp, "useUserInfoState" | "isOfPerson">,
    stores: { subscribe(listener: (state: unknown) => void): unknown }[],
  ): void {
    for (const store of stores) {
      store.subscribe((state) => {
        // An app that has just started may show what is theirs before it has read who they are.
        const hasLooked = !isOfPerson("");
        const [person] = hasLooked
          ? peopleIn(useUserInfoState.getState())
          : (this.#stored.get("shared userInfo") ?? []);
        if (peopleIn(state).some((each) => each !== person)) this.faults.push({ person, state });
      });
    }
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

  idOf = (person: number) => this.server.accounts.find(`${nameOf(person)}@example.com`);

  get person(): number | null {
    return peopleIn(this.main.useUserInfoState.getState())[0] ?? null;
  }

  askForLink(person: number) {
    const name = nameOf(person);
    return this.server.signIn({
      email: `${name}@example.com`,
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
  }

  async signIn(person: number): Promise<void> {
    // The page to sign in on is for those who are out, and takes them some time.
    if (this.person !== null) await this.signOut();
    await this.main.authInfoActions.loginWithEmail();
    await new Promise((resolve) => setTimeout(resolve, 500));
    await this.main.authInfoActions.loginWithAuthInfo({ ...this.askForLink(person) });
  }

  async hasForgottenTheClosed(): Promise<void> {
    const rows = await during(this.main.voiceHistoryService.repository.getAll());
    const accounts = [0, 1, 2].map(this.idOf);
    expect(rows.filter(({ user_id }) => !accounts.includes(user_id))).toEqual([]);
  }

  /** Without trouble, somebody comes back to what was theirs. */
  async findsEverything(person: number): Promise<void> {
    const { main } = this;
    await during(this.signOut());
    await during(this.signIn(person));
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
    if (main !== this.main) return;
    expect(pages.navigationRef.names).toEqual(["Init"]);
    expect(this.phone.isRecording).toBe(false);
    expect(main.voiceRecorderService.webSocketService.isConnected()).toBe(false);
  }
}

const targetIn = (unsent: unknown): string =>
  (unsent as UnsentChoices)["translation_settings.target_languages"]?.[0] ?? "";

type Deed = (phone: OnePhone, person: number) => unknown;

/** What needs nobody in the app. */
const DEEDS: Record<string, Deed> = {
  signIn: (phone, person) => phone.signIn(person),
  signOut: (phone) => phone.signOut(),
  kill: (phone) => phone.openMain(),
  loseNetwork: ({ phone }) => phone.settings.change({ online: false }),
  findNetwork: ({ phone }) => phone.settings.change({ online: true }),
};

/** What the person does who is in it. */
const OWN_DEEDS: Record<string, Deed> = {
  async closeAccount(phone, person) {
    const id = phone.idOf(person);
    if (id) phone.server.accounts.delete(id);
    phone.targets.delete(person);
    await phone.main.removeAccount().catch(() => {});
    await phone.signOut();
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
    targets.delete(person);
    const record = await main.userInfoActions.updateTranslationLanguage(target);
    if (!account || !peopleIn(record).includes(person) || phone.idOf(person) !== account) return;
    if (phone.lastChoice === target) targets.set(person, target);
  },
  chooseVariant: ({ main }) => main.userSettingsActions.chooseVariant("pt", "pt-BR"),
  lookAround: ({ main }) =>
    Promise.all([
      main.userDictionaryActions.getAllWords(),
      main.userUsageActions.refreshUserUsage(),
      main.userInfoActions.refreshUserInfo(),
      main.userSettingsActions.refreshUserSettings(),
    ]),
  addWord: ({ main }, person) => main.userDictionaryActions.addWord({ term: nameOf(person) }),
  dictated: ({ keyboard }) => keyboard.userUsageActions.refreshUserUsage(),
  typed: ({ keyboard }, person) =>
    keyboard.storeKeyboardInputContext({ selectedText: nameOf(person) }),
  async said(phone, person) {
    const user_id = phone.idOf(person);
    const row = { user_id, status: "transcript" as const, refined_text: nameOf(person) };
    if (user_id) await phone.main.voiceHistoryService.addHistory(row);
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

const deed = fc.record({
  name: fc.oneof(
    { weight: 6, arbitrary: fc.constant("signIn") },
    { weight: 4, arbitrary: fc.constant("signOut") },
    { weight: 1, arbitrary: fc.constantFrom(...Object.keys(DEEDS).slice(2)) },
    { weight: 4, arbitrary: fc.constant("lookAround") },
    { weight: 6, arbitrary: fc.constantFrom(...Object.keys(OWN_DEEDS)) },
  ),
  person: fc.nat(2),
  /** Until the next one begins, in milliseconds. */
  wait: fc.constantFrom(0, 10, 50, 300, 1000, 5000, 40_000),
  /** When answers arrive that come meanwhile; once for each number. */
  arrivals: fc.constantFrom<number[]>([0], [0], [0], [500], [0, 700], [5000], []),
  troubles: fc.integer(),
});

storm("nobody meets what belongs to another", { all: 60, share: 3 }, async () => {
  for (const level of ["log", "warn", "error"] as const) {
    vi.spyOn(console, level).mockImplementation(() => {});
  }
  return fc.asyncProperty(
    fc.array(deed, { minLength: 1, maxLength: 80, size: "max" }),
    async (deeds) => {
      vi.useRealTimers();
      const server = await startTalvoranServer({ clock: () => Date.now() });
      const phone = new OnePhone(server);
      served = () => phone.phone.served();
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
        for (const { name, person, wait, arrivals, troubles } of deeds) {
          phone.phone.trouble = troubled(troubles);
          phone.phone.arrivals = () => arrivals;
          const own = OWN_DEEDS[name];
          const who = own ? phone.person : person;
          const run = async () => who !== null && (own ?? DEEDS[name])?.(phone, who);
          const result = run().catch((error) => {
            // What the phone does not do is no fault of the app's.
            if (error.name === "AssertionError") phone.faults.push(error);
          });
          if (name === "kill") await result;
          await live(wait);
          phone.checkRequests();
          expect(phone.faults, `${name}: ${JSON.stringify(phone.faults[0])}`).toEqual([]);
        }
        phone.phone.trouble = () => ({});
        phone.phone.settings.change({ online: true });
        phone.phone.arrivals = () => [0];
        await live(90_000);
        await phone.openMain();
        await live(1000);
        await phone.hasForgottenTheClosed();
        for (const person of [0, 1, 2]) await phone.findsEverything(person);
        expect(phone.faults).toEqual([]);
      } finally {
        vi.useRealTimers();
        await server.close();
      }
    },
  );
});

/** One step of the phone in thirty fails, and one in ten takes its time. */
function troubled(seed: number) {
  let state = seed;
  return (step: string) => {
    // The network has troubles of its own.
    if (step.startsWith("NetworkModule")) return {};
    state = (Math.imul(state, 1664525) + 1013904223) | 0;
    const chance = (state >>> 8) % 300;
    return { fails: chance < 10, delay: chance < 40 ? chance : 0 };
  };
}
