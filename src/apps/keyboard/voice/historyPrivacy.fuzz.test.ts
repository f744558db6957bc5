// @vitest-environment jsdom
import { existsSync, readdirSync } from "node:fs";
import { join } from "node:path";
import fc from "fast-check";
import { expect, vi } from "vitest";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";
import { advanceTime, runTimersUntil } from "../../../../phone/testing/fakeTime";
import { filesWith } from "../../../../phone/testing/filesWith";
import { fuzz } from "../../../../phone/testing/fuzz";
import { renderHook } from "../../../../phone/testing/renderHook";
import type { TalvoranServer } from "../../../../server/startTalvoranServer";
import {
  openVoiceKeyboard,
  signIn,
  startToneServer,
  type VoiceKeyboard,
} from "./testing/openVoiceKeyboard";

/** The second one is of the staff, whose phones keep a log. */
const PEOPLE = ["ada@example.com", "grace@morvex.local"];
const SOCKET = "/ws/rt_voice_flow";
/** `keyboardType` of a field. */
const PASSWORD = 7;
const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const nextTurn = setImmediate;

/** Both apps run in this process, where only one flag says which of them asks. */
async function inMain<Result>(work: () => Promise<Result>): Promise<Result> {
  globalThis.__IS_KEYBOARD__ = undefined;
  try {
    return await runTimersUntil(work());
  } finally {
    globalThis.__IS_KEYBOARD__ = true;
  }
}

const loadMain = async () => ({
  ...(await import("../../../services/account/userInfoState")),
  ...(await import("../../../services/history/recoverRecordings")),
  ...(await import("../../../services/history/voiceHistoryService")),
  ...(await import("../../../services/history/voiceHistoryState")),
  ...(await import("../../../services/history/sqlite/query")),
  ...(await import("../../../services/voice/voiceRecorderStore")),
  ...(await import("../../../foundation/darwinEventBusService")),
});

/** What the history has to hold of a dictation, as "transcript saffron-1". */
type Row = string;

class SharedPhone {
  readonly phone = new FaultyPhone();
  keyboard!: VoiceKeyboard;
  main!: Awaited<ReturnType<typeof loadMain>>;
  person = 0;
  readonly rows: Row[][] = [[], []];
  readonly keepsNothing = [false, false];
  readonly words: string[] = [];
  field = new FakeTextField();

  constructor(readonly server: TalvoranServer) {}

  async open(): Promise<void> {
    await this.openMain();
    await this.openKeyboard();
  }

  closeMain = () => {};

  /** Also after the phone has ended it. */
  async openMain(): Promise<void> {
    this.closeMain();
    this.main = await this.phone.run("main", loadMain);
    const { darwinEventBusService, syncVoiceRecorderState, useInitVoiceHistory } = this.main;
    darwinEventBusService.addListener("onVoiceRecorderStateUpdate", syncVoiceRecorderState);
    this.closeMain = renderHook(useInitVoiceHistory).unmount;
    await advanceTime(100);
  }

  async openKeyboard(): Promise<void> {
    const enter = () => signIn(this.server, this.phone, PEOPLE[this.person]);
    this.keyboard = await openVoiceKeyboard(this.server, this.phone, enter);
    this.keyboard.resetOnAuthChange();
    await runTimersUntil(this.keyboard.userInfoActions.getUserInfo());
    // As the answers do that come at each showing.
    this.keyboard.securityService.updateServerTime(this.server.control.now());
  }

  get isDateRight(): boolean {
    return Math.abs(this.server.control.now() - Date.now()) < DAY;
  }

  /** All that this person has said was said the day before yesterday. */
  async grow(): Promise<void> {
    const { where, voiceHistoryService } = this.main;
    const theirs = where("user_id", "=", this.server.accounts.find(PEOPLE[this.person] ?? ""));
    const created_at = Date.now() - 2 * DAY;
    await runTimersUntil(voiceHistoryService.repository.updateByQuery([theirs], { created_at }));
  }

  async changePerson(): Promise<void> {
    this.keyboard.kill();
    this.person = 1 - this.person;
    await this.openKeyboard();
  }

  /** The keyboard lives on. */
  async becomeNext(): Promise<void> {
    const { userInfoActions } = this.main;
    await inMain(userInfoActions.clearUserInfo);
    const { link: _, ...auth } = this.server.signIn({ email: PEOPLE[1 - this.person] ?? "" });
    await advanceTime(1000);
    await inMain(() => userInfoActions.setUserInfo(() => ({ auth })));
    await advanceTime(1000);
    expect(this.filesWith("saffron", true)).toEqual([]);
  }

  /** In the staff's log, or in everything else. */
  filesWith(text: string, isLog = false): string[] {
    return filesWith(this.phone.folder, text).filter((path) => path.endsWith(".log") === isLog);
  }

  /** Speaks a word of its own, which the server writes or loses. */
  async speak(isSecret: boolean, isLost: boolean): Promise<string> {
    const word = `saffron-${this.words.length}.`;
    this.words.push(word);
    this.server.control.reset();
    const answer = isLost ? { drop: true, times: 0 } : { text: word };
    this.server.control.addRule({ path: SOCKET, at: "result", ...answer });
    // After a change of the clock the text may come by an upload.
    this.server.control.addRule({ path: "/ai/voice_flow", ...answer });
    this.phone.show("notes");
    this.field = new FakeTextField(undefined, isSecret ? PASSWORD : 0);
    this.phone.focusField(this.field);
    await advanceTime(400);
    this.keyboard.tap();
    await advanceTime(1500);
    expect(this.keyboard.shown().status).toBe("recording");
    return word;
  }

  /** The history's file is in use. */
  slowDown(steps: number): void {
    this.phone.trouble = (step) => ({ delay: step.startsWith("Database") ? 10 * steps : 0 });
  }

  async stop(): Promise<void> {
    this.keyboard.tap();
    await this.untilAnswered();
  }

  async untilAnswered(): Promise<void> {
    do {
      await advanceTime(50);
      await new Promise((resolve) => nextTurn(resolve));
    } while (["recording", "processing"].includes(this.keyboard.shown().status));
  }

  expectRow(row: Row, isSecret = false): void {
    if (!isSecret && !this.keepsNothing[this.person]) this.rows[this.person]?.push(row);
  }

  /** Somebody may look at their history while they dictate, as when they write feedback. */
  async checkList(): Promise<void> {
    await advanceTime(1000);
    this.phone.trouble = () => ({});
    const { data } = this.main.useVoiceHistoryState.getState();
    const listed = data.map(({ status, refined_text }) => `${status} ${refined_text}`);
    expect(listed.sort()).toEqual(this.rows[this.person]?.toSorted());
  }

  async storedRows(): Promise<Row[][]> {
    const stored = await runTimersUntil(this.main.voiceHistoryService.repository.getAll());
    const rowsOf = (email: string) =>
      stored
        .filter(({ user_id }) => user_id === this.server.accounts.find(email))
        .map(({ status, refined_text }) => `${status} ${refined_text}`);
    return PEOPLE.map(rowsOf).map((rows) => rows.sort());
  }

  /** The main app is in front, and puts in order what it finds. */
  async recover(): Promise<void> {
    this.phone.blurField();
    this.phone.show("main");
    await advanceTime(1500);
    // It looks again as long as a file seems to be written: those have the computer's own time.
    while (!(await inMain(() => this.main.recoverRecordings()))) await advanceTime(1500);
  }

  async check(): Promise<void> {
    await this.recover();
    await advanceTime(100);
    expect(await this.storedRows()).toEqual(this.rows.map((rows) => rows.toSorted()));
    const audio = join(this.phone.folder, "documents/audio");
    const sounds = existsSync(audio) ? readdirSync(audio) : [];
    expect(sounds).toHaveLength(this.rows.flat().length);
    for (const word of this.words) {
      if (this.rows.flat().some((row) => row.endsWith(` ${word}`))) continue;
      expect(this.filesWith(word), word).toEqual([]);
    }
  }
}

const DEEDS = {
  async dictate(phone: SharedPhone, isSecret: boolean, isLost: boolean, steps: number) {
    const word = await phone.speak(isSecret, isLost);
    phone.slowDown(steps);
    await phone.stop();
    phone.expectRow(isLost ? "error " : `transcript ${word}`, isSecret);
    await phone.checkList();
  },
  async cancel(phone: SharedPhone, isSecret: boolean, _: boolean, steps: number) {
    await phone.speak(isSecret, false);
    phone.slowDown(steps);
    phone.keyboard.cancel();
    await advanceTime(500);
    phone.expectRow("dismissed ", isSecret);
    await phone.checkList();
  },
  async beKilled(phone: SharedPhone, isSecret: boolean) {
    await phone.speak(isSecret, false);
    phone.keyboard.kill();
    await phone.openKeyboard();
    phone.expectRow("error ", isSecret);
  },
  /** No row could be written, and the next person comes with a clock that was set back. */
  async beKilledWithoutRow(phone: SharedPhone) {
    if (!phone.isDateRight) return;
    phone.phone.trouble = (step) => ({ fails: step === "DatabaseModule.write" });
    await phone.speak(false, false);
    phone.keyboard.kill();
    phone.phone.trouble = () => ({});
    phone.expectRow("error ");
    vi.setSystemTime(Date.now() - 2 * HOUR);
    await phone.changePerson();
  },
  /** The phone's battery is empty while the text still shows. */
  async goOutWithText(phone: SharedPhone) {
    const word = await phone.speak(false, false);
    await phone.stop();
    phone.keyboard.kill();
    await DEEDS.deleteAll(phone);
    expect(phone.filesWith(word)).toEqual([]);
    await phone.openKeyboard();
  },
  async deleteAll(phone: SharedPhone) {
    await inMain(phone.main.voiceHistoryActions.deleteAllHistory);
    phone.rows[phone.person] = [];
  },
  /** What the next one began with still tells of it. */
  async deleteOne(phone: SharedPhone) {
    if (phone.keepsNothing[phone.person]) return;
    const word = await phone.speak(false, false);
    await phone.stop();
    phone.keyboard.tap();
    await advanceTime(450);
    phone.keyboard.tap();
    await advanceTime(500);
    const { voiceHistoryService, voiceHistoryActions, where } = phone.main;
    const said = voiceHistoryService.repository.getByQuery([where("refined_text", "=", word)]);
    for (const { id } of await runTimersUntil(said)) {
      await inMain(() => voiceHistoryActions.deleteHistoryItem(id));
    }
    expect(phone.filesWith(word, true)).toEqual([]);
  },
  /** Nobody has told the main app the time. */
  async agreeToOneDay(phone: SharedPhone) {
    await phone.grow();
    await inMain(() => phone.main.voiceHistoryActions.keepHistoryFor(DAY, true));
    phone.rows[phone.person] = [];
    await DEEDS.keep(phone, false);
  },
  /** The keyboard hears the time when it has long begun. */
  async keepOneDay(phone: SharedPhone) {
    await inMain(() => phone.main.voiceHistoryActions.keepHistoryFor(DAY));
    await phone.grow();
    phone.keyboard.kill();
    await phone.openKeyboard();
    await advanceTime(500);
    if (phone.isDateRight) phone.rows[phone.person] = [];
    await DEEDS.keep(phone, false);
  },
  /** The phone ends the main app in the middle of it. */
  async deleteSome(phone: SharedPhone, _one: boolean, _other: boolean, steps: number) {
    let left = steps;
    phone.phone.onStep = (app, step) => {
      if (app === "main" && /^(Database|File)/.test(step) && --left === 0) {
        phone.phone.connect("main");
      }
    };
    phone.main.voiceHistoryActions.deleteAllHistory().catch(() => {});
    await advanceTime(1000);
    phone.phone.onStep = () => {};
    await phone.openMain();
    await phone.recover();
    const before = phone.rows[phone.person] ?? [];
    const rows = (await phone.storedRows())[phone.person] ?? [];
    expect(rows.filter((row) => !before.includes(row))).toEqual([]);
    expect(rows.length).toBeLessThanOrEqual(before.length);
    await DEEDS.deleteAll(phone);
  },
  async deleteAllMeanwhile(phone: SharedPhone, isSecret: boolean, isLost: boolean) {
    await phone.speak(isSecret, isLost);
    await DEEDS.deleteAll(phone);
    await phone.stop();
  },
  /** As in the next step of a login form. */
  async becomePasswordMeanwhile(phone: SharedPhone, isStopped: boolean, isLost: boolean) {
    await phone.speak(false, isLost);
    if (isStopped) phone.keyboard.tap();
    phone.field.keyboardType = PASSWORD;
    phone.phone.field.hostWillChange();
    phone.field.replace(0, phone.field.text.length, "> ");
    phone.phone.field.hostDidChange();
    await advanceTime(100);
    if (!isStopped) phone.keyboard.tap();
    await phone.untilAnswered();
  },
  async keep(phone: SharedPhone, keepsNothing: boolean) {
    await inMain(() => phone.main.voiceHistoryActions.keepHistoryFor(keepsNothing ? 0 : -1));
    phone.keepsNothing[phone.person] = keepsNothing;
    if (keepsNothing) phone.rows[phone.person] = [];
  },
  changePerson: (phone: SharedPhone) => phone.changePerson(),
  /** The server has ended their session, and the main app hears of it. */
  async leaveMeanwhile(phone: SharedPhone, isSecret: boolean, isLost: boolean) {
    const word = await phone.speak(isSecret, isLost);
    if (isLost) await phone.stop();
    await phone.becomeNext();
    phone.expectRow(isLost ? "error " : "dismissed ", isSecret);
    phone.person = 1 - phone.person;
    // What failed for the last one is nothing that the next one could have written.
    phone.server.control.reset();
    phone.server.control.addRule({ path: "/ai/voice_flow", text: word });
    phone.keyboard.retry();
    await advanceTime(1000);
    expect(phone.field.text).not.toContain(word);
  },
  async setClock(_: SharedPhone, isBack: boolean, isFar: boolean) {
    const hours = isFar ? 10_000 : 2;
    vi.setSystemTime(Date.now() + (isBack ? -hours : hours) * HOUR);
  },
};

const deed = fc.record({
  name: fc.constantFrom(...(Object.keys(DEEDS) as (keyof typeof DEEDS)[]), "dictate" as const),
  one: fc.nat(2).map((number) => number === 0),
  other: fc.boolean(),
  steps: fc.integer({ min: 1, max: 15 }),
});

fuzz(
  "everybody's history holds what they want it to, and the disk no more",
  { all: 100, share: 2 },
  async () => {
    const server = await startToneServer();
    const now = Date.now();
    vi.useFakeTimers({ now });
    return fc.asyncProperty(
      fc.array(deed, { minLength: 1, maxLength: 8, size: "max" }),
      async (deeds) => {
        vi.setSystemTime(now);
        const phone = new SharedPhone(server);
        await phone.open();
        try {
          for (const { name, one, other, steps } of deeds) {
            await DEEDS[name](phone, one, other, steps);
            await phone.check();
          }
        } finally {
          phone.closeMain();
          phone.keyboard.kill();
        }
      },
    );
  },
);
