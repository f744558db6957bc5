// @vitest-environment jsdom
import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { FakeTextField } from "../../phone/testing/FakeTextField";
import { fuzz } from "../../phone/testing/fuzz";
import { toneSpeech, WORD_TIME } from "../../phone/testing/toneWords";
import type { TalvoranServer } from "../../server/startTalvoranServer";
import { TALVORAN_APP_ID, TIME_UNITS } from "../foundation/configConstants";
import {
  VoiceRecorderStatusEnum,
  VoiceSessionModeEnum,
} from "../foundation/native/stored/voiceEnums";
import {
  decoded,
  openVoiceKeyboard,
  startToneServer,
  type VoiceKeyboard,
} from "./keyboard/voice/testing/openVoiceKeyboard";
import { NewUser } from "./main/onboarding/testing/NewUser";
import type { Pages } from "./main/shell/testing/Pages";

const pages = vi.hoisted(() => ({ navigationRef: {} as Pages }));
vi.mock("./main/shell/navigation/navigationRef", () => pages);
vi.mock("./main/screens/keepActive/showKeepActiveModeSheet", () => ({}));
vi.mock("../ui/overlays/GlobalActionSheet", () => ({ GlobalActionSheet: {} }));

afterEach(() => void vi.useRealTimers());

const { PROCESSING, ERROR } = VoiceRecorderStatusEnum;
const { SECOND, HOUR, DAY } = TIME_UNITS;
const LONGEST = 2 * TIME_UNITS.MINUTE;

const realTimeout = setTimeout;

/** Learns Talvoran, dictates and chooses, all on one phone. */
class Owner extends NewUser {
  readonly notes = new FakeTextField();
  voice!: VoiceKeyboard;

  /** Lets time pass until the work is done. */
  async during(work: Promise<unknown>): Promise<void> {
    let isDone = false;
    const end = () => {
      isDone = true;
    };
    work.then(end, end);
    for (const latest = performance.now() + LONGEST; !isDone; ) {
      expect(performance.now(), "hangs").toBeLessThan(latest);
      await this.live(50, 50);
      await decoded();
      // Sockets know only the real time.
      await new Promise((resolve) => realTimeout(resolve, 2));
    }
    await work;
  }

  /** The exercises have a text box of their own. */
  override speak(mode = VoiceSessionModeEnum.TRANSCRIPT): Promise<void> {
    return this.dictate(new FakeTextField(TALVORAN_APP_ID), 3, mode);
  }

  async dictate(field: FakeTextField, words: number, mode?: VoiceSessionModeEnum): Promise<void> {
    const { voice, phone } = this;
    const pause = (milliseconds: number) =>
      new Promise((resolve) => setTimeout(resolve, milliseconds));
    phone.focusField(field);
    await pause(500);
    voice.tap(mode);
    while (!phone.isRecording) await pause(50);
    phone.microphone.play(toneSpeech(words)).catch(() => {});
    await pause(words * WORD_TIME + 500);
    voice.tap();
    const text = async () => {
      do await pause(100);
      while (voice.shown().status === PROCESSING);
    };
    await text();
    // The one that learns the new time may fail.
    if (voice.shown().status === ERROR) {
      voice.retry();
      await text();
    }
    // The user sees the text before they leave the field.
    await pause(500);
    phone.blurField();
  }
}

const TARGETS = ["de", "fr", "ja"];
const LOCALES = ["de", "fr", "es"];
const VARIANTS = ["en-GB", "zh-TW", "pt-BR"];

/** What people do on such a day; the number says which, or how much. */
const DEEDS: Record<string, (owner: Owner, number: number) => unknown> = {
  goOn: (owner) => owner.goOn(),
  dictate(owner, number) {
    owner.phone.show("notes");
    return owner.dictate(owner.notes, number + 1);
  },
  chooseTarget: ({ main }, number) =>
    main.userInfoActions.updateTranslationLanguage(TARGETS[number] ?? ""),
  chooseLanguage: ({ main }, number) =>
    main.userInfoActions.updateInterfaceLocale(LOCALES[number] ?? ""),
  chooseVariant({ main }, number) {
    const code = VARIANTS[number] ?? "";
    return main.userSettingsActions.chooseVariant(code.slice(0, 2), code);
  },
  keepHistory: ({ main }, number) =>
    main.appSettingsActions.updateAppSettings({ historyDurationSeconds: (number + 1) * 7 * DAY }),
  async addWord({ main }, number) {
    const add = () => main.userDictionaryActions.addWord({ term: `word ${number}` });
    // One may fail for the last time that the clock was set, and one for this time.
    for (let tries = 0; tries < 3 && !(await add()).success; tries++);
  },
  lookElsewhere({ phone }) {
    phone.home();
    phone.show("main");
  },
  restart: (owner) => owner.open(),
};

const JUMPS = [5 * SECOND, 90 * SECOND, HOUR, 5 * HOUR, 365 * DAY];

const deed = fc.record({
  name: fc.oneof(
    { weight: 5, arbitrary: fc.constant("goOn") },
    { weight: 2, arbitrary: fc.constant("dictate") },
    { weight: 5, arbitrary: fc.constantFrom(...Object.keys(DEEDS)) },
  ),
  number: fc.nat(2),
  /** How the phone's clock is set meanwhile, in milliseconds. */
  jump: fc.option(
    fc.record({ at: fc.nat(4000), by: fc.constantFrom(...JUMPS, ...JUMPS.map((by) => -by)) }),
  ),
});
type Deed = ReturnType<typeof deed.generate>["value"];

/** Lives through the day, and tells what is left of it, and which dictations were uploaded. */
async function live(deeds: Deed[], isClockSet: boolean) {
  vi.useRealTimers();
  let clock = Date.now;
  const server = await startToneServer({ clock: () => clock() });
  const owner = new Owner(pages);
  const { phone } = owner;
  phone.settings.change({
    keyboardEnabled: true,
    keyboardActive: true,
    permissions: { microphone: "granted" },
  });
  await owner.start(server, { hasAllowPrivate: true, hasActiveKeyboard: true });
  vi.useFakeTimers({
    toFake: ["Date", "performance", "setTimeout", "clearTimeout", "setInterval", "clearInterval"],
  });
  const start = Date.now() - performance.now();
  clock = () => start + performance.now();
  try {
    owner.voice = await openVoiceKeyboard(server, phone, async () => {});
    const uploaded = new Set<string | null | undefined>();
    owner.voice.voiceRetryService.addListener("onRetryHistoryChange", ({ audio_id }) =>
      uploaded.add(audio_id),
    );
    await owner.live(2000);
    for (const { name, number, jump } of deeds) {
      if (jump && isClockSet) setTimeout(() => vi.setSystemTime(Date.now() + jump.by), jump.at);
      await owner.during(Promise.resolve(DEEDS[name]?.(owner, number)));
      await owner.live(5000);
    }
    const evening = await leftOf(owner, server);
    vi.setSystemTime(clock());
    await owner.open();
    return { left: [evening, await leftOf(owner, server)], uploadCount: uploaded.size };
  } finally {
    owner.voice?.kill();
    owner.close();
    vi.useRealTimers();
    await server.close();
  }
}

/** Everything but the times. */
async function leftOf(owner: Owner, { accounts }: TalvoranServer) {
  // The first request learns the time, and the next look brings what has failed.
  for (const _ of [1, 2]) {
    await owner.live(5000);
    DEEDS.lookElsewhere?.(owner, 0);
  }
  await owner.live(5000);
  const { main, voice } = owner;
  const { data: rows } = await voice.voiceHistoryService.getPaginationHistories({
    page: 1,
    pageSize: 100,
  });
  const user = main.useUserInfoState.getState();
  const id = user.auth?.user_id ?? "";
  const { locale, translation_settings } = await accounts.userRecord(id);
  return {
    page: owner.page,
    settings: main.useAppSettingsState.getState(),
    notes: owner.notes.text,
    history: rows.map(({ status, refined_text }) => `${status}: ${refined_text}`).sort(),
    chosen: [user.locale, user.translation_settings, main.useUserSettingsState.getState()],
    known: [locale, translation_settings, accounts.outputLanguages(id)],
    words: accounts.dictionary(id).map(({ term }) => term),
  };
}

fuzz("a clock that is set changes nothing but times", { all: 40, share: 2 }, () => {
  return fc.asyncProperty(
    fc.array(deed, { minLength: 1, maxLength: 20, size: "max" }),
    async (deeds) => {
      const changed = await live(deeds, true);
      const unchanged = await live(deeds, false);
      expect(changed.left).toEqual(unchanged.left);
      expect(unchanged.uploadCount).toBe(0);
      // A clock that is set ahead looks like a long silence, after which the next dictation
      // replaces its connection. The server refuses the new one for its wrong time once.
      const jumpsAhead = deeds.filter(({ jump }) => jump && jump.by > 0).length;
      expect(changed.uploadCount).toBeLessThanOrEqual(jumpsAhead);
    },
  );
});
