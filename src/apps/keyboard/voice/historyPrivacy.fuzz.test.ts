// @vitest-environment jsdom
import { existsSync, readdirSync } from "node:fs";
import { join } from "node:path";
import fc from "fast-check";
import { expect, vi } from "vitest";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";
import { advanceTime, runTimersUntil } from "../../../../phone/testing/fakeTime";
import { findFilesContaining } from "../../../../phone/testing/findFilesContaining";
import { fuzz } from "../../../../phone/testing/fuzz";
import { renderHook } from "../../../../phone/testing/renderHook";
import type { TalvoranServer } from "../../../../server/startTalvoranServer";
import {
  openVoiceKeyboard,
  signIn,
  startToneServer,
  type VoiceKeyboard,
} from "./testing/openVoiceKeyboard";

/** The second user is a staff member. The keyboard writes a log only for staff members. */
const USER_EMAILS = ["ada@example.com", "grace@morvex.local"];
const SOCKET_PATH = "/ws/rt_voice_flow";
/** `keyboardType` of a password field. */
const PASSWORD_KEYBOARD_TYPE = 7;
const HOUR_MS = 3_600_000;
const DAY_MS = 24 * HOUR_MS;
const realSetImmediate = setImmediate;

/**
 * Runs a function as the main app. In this test, both apps share a process, and a global flag
 * determines which of them is calling.
 */
async function runInMainApp<Result>(callback: () => Promise<Result>): Promise<Result> {
  globalThis.__IS_KEYBOARD__ = undefined;
  try {
    return await runTimersUntil(callback());
  } finally {
    globalThis.__IS_KEYBOARD__ = true;
  }
}

const loadMainApp = async () => ({
  ...(await import("../../../services/account/userInfoState")),
  ...(await import("../../../services/history/recoverRecordings")),
  ...(await import("../../../services/history/voiceHistoryService")),
  ...(await import("../../../services/history/voiceHistoryState")),
  ...(await import("../../../services/history/sqlite/query")),
  ...(await import("../../../services/voice/voiceRecorderStore")),
  ...(await import("../../../foundation/darwinEventBusService")),
});

/** Expected status and text of a history row, such as "transcript saffron-1.". */
type RowSummary = string;

class SharedPhone {
  readonly phone = new FaultyPhone();
  keyboard!: VoiceKeyboard;
  mainApp!: Awaited<ReturnType<typeof loadMainApp>>;
  userIndex = 0;
  readonly expectedRows: RowSummary[][] = [[], []];
  readonly isHistoryOff = [false, false];
  readonly dictatedWords: string[] = [];
  textField = new FakeTextField();

  constructor(readonly server: TalvoranServer) {}

  async openApps(): Promise<void> {
    await this.openMainApp();
    await this.openKeyboard();
  }

  closeMainApp = () => {};

  /** Starts the main app, or restarts it if it is already open. */
  async openMainApp(): Promise<void> {
    this.closeMainApp();
    this.mainApp = await this.phone.loadInApp("main", loadMainApp);
    const { darwinEventBusService, syncVoiceRecorderState, useInitVoiceHistory } = this.mainApp;
    darwinEventBusService.addListener("onVoiceRecorderStateUpdate", syncVoiceRecorderState);
    this.closeMainApp = renderHook(useInitVoiceHistory).unmount;
    await advanceTime(100);
  }

  async openKeyboard(): Promise<void> {
    const signInUser = () => signIn(this.server, this.phone, USER_EMAILS[this.userIndex]);
    this.keyboard = await openVoiceKeyboard(this.server, this.phone, signInUser);
    this.keyboard.clearUserDataOnAuthChange();
    await runTimersUntil(this.keyboard.userInfoActions.getUserInfo());
    // Set the server's time directly. In the real app, the keyboard receives it with the server's
    // responses each time it appears.
    this.keyboard.securityService.updateServerTime(this.server.control.now());
  }

  get isClockCorrect(): boolean {
    return Math.abs(this.server.control.now() - Date.now()) < DAY_MS;
  }

  /** Changes the date of the user's history rows to the day before yesterday. */
  async backdateRows(now = Date.now()): Promise<void> {
    const { where, voiceHistoryService } = this.mainApp;
    const userCondition = where(
      "user_id",
      "=",
      this.server.accounts.findIdByEmail(USER_EMAILS[this.userIndex] ?? ""),
    );
    const created_at = now - 2 * DAY_MS;
    await runTimersUntil(
      voiceHistoryService.repository.updateByQuery([userCondition], { created_at }),
    );
  }

  async switchUser(): Promise<void> {
    this.keyboard.killKeyboard();
    this.userIndex = 1 - this.userIndex;
    await this.openKeyboard();
  }

  /** Signs another user in to the main app while the keyboard keeps running. */
  async switchUserInMainApp(): Promise<void> {
    const { userInfoActions } = this.mainApp;
    await runInMainApp(userInfoActions.clearUserInfo);
    const { link: _, ...auth } = this.server.signIn({
      email: USER_EMAILS[1 - this.userIndex] ?? "",
    });
    await advanceTime(1000);
    await runInMainApp(() => userInfoActions.setUserInfo(() => ({ auth })));
    await advanceTime(1000);
    expect(this.findFilesContaining("saffron", true)).toEqual([]);
  }

  /**
   * Returns the files that contain the text. Searches either the logs of staff members or all other
   * files.
   */
  findFilesContaining(text: string, isLog = false): string[] {
    return findFilesContaining(this.phone.folder, text).filter(
      (path) => path.endsWith(".log") === isLog,
    );
  }

  /**
   * Starts a dictation with a unique word. The server will either return this word as the
   * transcript or drop the connection.
   */
  async startDictation(isPassword: boolean, isResponseLost: boolean): Promise<string> {
    const word = `saffron-${this.dictatedWords.length}.`;
    this.dictatedWords.push(word);
    this.server.control.resetToDefaults();
    const responseRule = isResponseLost ? { drop: true, times: 0 } : { text: word };
    this.server.control.addRule({ path: SOCKET_PATH, at: "result", ...responseRule });
    // After the clock has changed, the transcript may come from an upload instead of the socket.
    this.server.control.addRule({ path: "/ai/voice_flow", ...responseRule });
    this.phone.showApp("notes");
    this.textField = new FakeTextField(undefined, isPassword ? PASSWORD_KEYBOARD_TYPE : 0);
    this.phone.focusField(this.textField);
    await advanceTime(400);
    this.keyboard.tapVoiceButton();
    await advanceTime(1500);
    expect(this.keyboard.getRecorderState().status).toBe("recording");
    return word;
  }

  /** Slows down the database, as if another process were using its file. */
  slowDownDatabase(factor: number): void {
    this.phone.getFault = (callName) => ({
      delayMs: callName.startsWith("Database") ? 10 * factor : 0,
    });
  }

  async stopDictation(): Promise<void> {
    this.keyboard.tapVoiceButton();
    await this.waitForResult();
  }

  async waitForResult(): Promise<void> {
    do {
      await advanceTime(50);
      await new Promise((resolve) => realSetImmediate(resolve));
    } while (["recording", "processing"].includes(this.keyboard.getRecorderState().status));
  }

  addExpectedRow(row: RowSummary, isPassword = false): void {
    if (!isPassword && !this.isHistoryOff[this.userIndex])
      this.expectedRows[this.userIndex]?.push(row);
  }

  /**
   * Checks the history list in the main app. The main app can be open during a dictation, for
   * example when the user dictates feedback in it.
   */
  async expectHistoryList(): Promise<void> {
    await advanceTime(1000);
    this.phone.getFault = () => ({});
    const { data } = this.mainApp.useVoiceHistoryState.getState();
    const listedRows = data.map(({ status, refined_text }) => `${status} ${refined_text}`);
    expect(listedRows.sort()).toEqual(this.expectedRows[this.userIndex]?.toSorted());
  }

  async readStoredRows(): Promise<RowSummary[][]> {
    const storedRows = await runTimersUntil(this.mainApp.voiceHistoryService.repository.getAll());
    const getRowsOf = (email: string) =>
      storedRows
        .filter(({ user_id }) => user_id === this.server.accounts.findIdByEmail(email))
        .map(({ status, refined_text }) => `${status} ${refined_text}`);
    return USER_EMAILS.map(getRowsOf).map((rows) => rows.sort());
  }

  /** Opens the main app and waits until it has recovered all interrupted recordings. */
  async waitForRecovery(): Promise<void> {
    this.phone.blurField();
    this.phone.showApp("main");
    await advanceTime(1500);
    // The recovery is incomplete while a file seems to be in use. This may take several attempts,
    // because files have real timestamps instead of the fake clock's time.
    while (!(await runInMainApp(() => this.mainApp.recoverRecordings()))) await advanceTime(1500);
  }

  async checkStoredData(): Promise<void> {
    await this.waitForRecovery();
    await advanceTime(100);
    expect(await this.readStoredRows()).toEqual(this.expectedRows.map((rows) => rows.toSorted()));
    const audioFolder = join(this.phone.folder, "documents/audio");
    const recordingNames = existsSync(audioFolder) ? readdirSync(audioFolder) : [];
    expect(recordingNames).toHaveLength(this.expectedRows.flat().length);
    for (const word of this.dictatedWords) {
      if (this.expectedRows.flat().some((row) => row.endsWith(` ${word}`))) continue;
      expect(this.findFilesContaining(word), word).toEqual([]);
    }
  }
}

const ACTIONS = {
  async dictate(phone: SharedPhone, isPassword: boolean, isResponseLost: boolean, steps: number) {
    const word = await phone.startDictation(isPassword, isResponseLost);
    phone.slowDownDatabase(steps);
    await phone.stopDictation();
    phone.addExpectedRow(isResponseLost ? "error " : `transcript ${word}`, isPassword);
    await phone.expectHistoryList();
  },
  async cancel(phone: SharedPhone, isPassword: boolean, _: boolean, steps: number) {
    await phone.startDictation(isPassword, false);
    phone.slowDownDatabase(steps);
    phone.keyboard.cancelDictation();
    await advanceTime(500);
    phone.addExpectedRow("dismissed ", isPassword);
    await phone.expectHistoryList();
  },
  async killKeyboard(phone: SharedPhone, isPassword: boolean) {
    await phone.startDictation(isPassword, false);
    phone.keyboard.killKeyboard();
    await phone.openKeyboard();
    phone.addExpectedRow("error ", isPassword);
  },
  /**
   * Android kills the keyboard before it has saved a history row. Then the clock is set back, and
   * another user signs in.
   */
  async killKeyboardWithoutRow(phone: SharedPhone) {
    if (!phone.isClockCorrect) return;
    phone.phone.getFault = (callName) => ({ shouldFail: callName === "DatabaseModule.write" });
    await phone.startDictation(false, false);
    phone.keyboard.killKeyboard();
    phone.phone.getFault = () => ({});
    phone.addExpectedRow("error ");
    vi.setSystemTime(Date.now() - 2 * HOUR_MS);
    await phone.switchUser();
  },
  /**
   * Android kills the keyboard while it still displays the result. After the user has deleted the
   * history, no part of the transcript may remain.
   */
  async killKeyboardAfterDictation(phone: SharedPhone) {
    const word = await phone.startDictation(false, false);
    await phone.stopDictation();
    phone.keyboard.killKeyboard();
    await ACTIONS.deleteAll(phone);
    expect(phone.findFilesContaining(word)).toEqual([]);
    await phone.openKeyboard();
  },
  async deleteAll(phone: SharedPhone) {
    await runInMainApp(phone.mainApp.voiceHistoryActions.deleteAllHistory);
    phone.expectedRows[phone.userIndex] = [];
  },
  /**
   * The user deletes one history row. The next dictation has stored the text around the caret,
   * including the deleted transcript, so this copy must be deleted, too.
   */
  async deleteOneRow(phone: SharedPhone) {
    if (phone.isHistoryOff[phone.userIndex]) return;
    const word = await phone.startDictation(false, false);
    await phone.stopDictation();
    phone.keyboard.tapVoiceButton();
    await advanceTime(450);
    phone.keyboard.tapVoiceButton();
    await advanceTime(500);
    const { voiceHistoryService, voiceHistoryActions, where } = phone.mainApp;
    const matchingRows = voiceHistoryService.repository.getByQuery([
      where("refined_text", "=", word),
    ]);
    for (const { id } of await runTimersUntil(matchingRows)) {
      await runInMainApp(() => voiceHistoryActions.deleteHistoryItem(id));
    }
    expect(phone.findFilesContaining(word, true)).toEqual([]);
  },
  /**
   * The main app doesn't know the server's time yet. It deletes old rows anyway, because the user
   * has confirmed this.
   */
  async confirmOneDayRetention(phone: SharedPhone) {
    await phone.backdateRows();
    await runInMainApp(() => phone.mainApp.voiceHistoryActions.keepHistoryFor(DAY_MS, true));
    phone.expectedRows[phone.userIndex] = [];
    await ACTIONS.setHistoryOff(phone, false);
  },
  /**
   * The keyboard receives the server's time only some time after its start, and must then delete
   * old rows.
   */
  async setOneDayRetention(phone: SharedPhone) {
    await runInMainApp(() => phone.mainApp.voiceHistoryActions.keepHistoryFor(DAY_MS));
    await phone.backdateRows();
    phone.keyboard.killKeyboard();
    await phone.openKeyboard();
    await advanceTime(500);
    if (phone.isClockCorrect) phone.expectedRows[phone.userIndex] = [];
    // Correct the dates that were set while the clock was wrong. Otherwise, the recordings would be
    // deleted as too old once the clock is right.
    else await phone.backdateRows(phone.server.control.now());
    await ACTIONS.setHistoryOff(phone, false);
  },
  /** Android kills the main app while it is deleting the history. */
  async killMainAppWhileDeleting(
    phone: SharedPhone,
    _one: boolean,
    _other: boolean,
    steps: number,
  ) {
    let remainingSteps = steps;
    phone.phone.onCallCompleted = (app, callName) => {
      if (app === "main" && /^(Database|File)/.test(callName) && --remainingSteps === 0) {
        phone.phone.connect("main");
      }
    };
    phone.mainApp.voiceHistoryActions.deleteAllHistory().catch(() => {});
    await advanceTime(1000);
    phone.phone.onCallCompleted = () => {};
    await phone.openMainApp();
    await phone.waitForRecovery();
    const previousRows = phone.expectedRows[phone.userIndex] ?? [];
    const rows = (await phone.readStoredRows())[phone.userIndex] ?? [];
    expect(rows.filter((row) => !previousRows.includes(row))).toEqual([]);
    expect(rows.length).toBeLessThanOrEqual(previousRows.length);
    await ACTIONS.deleteAll(phone);
  },
  async deleteAllWhileDictating(phone: SharedPhone, isPassword: boolean, isResponseLost: boolean) {
    await phone.startDictation(isPassword, isResponseLost);
    await ACTIONS.deleteAll(phone);
    await phone.stopDictation();
  },
  /**
   * Turns the field into a password field during a dictation. Some login forms use the same field
   * first for the user name and then for the password.
   */
  async becomePasswordFieldWhileDictating(
    phone: SharedPhone,
    isStopped: boolean,
    isResponseLost: boolean,
  ) {
    await phone.startDictation(false, isResponseLost);
    if (isStopped) phone.keyboard.tapVoiceButton();
    phone.textField.keyboardType = PASSWORD_KEYBOARD_TYPE;
    phone.phone.hostField.onHostTextWillChange();
    phone.textField.replace(0, phone.textField.text.length, "> ");
    phone.phone.hostField.onHostTextDidChange();
    await advanceTime(100);
    if (!isStopped) phone.keyboard.tapVoiceButton();
    await phone.waitForResult();
  },
  async setHistoryOff(phone: SharedPhone, isOff: boolean) {
    await runInMainApp(() => phone.mainApp.voiceHistoryActions.keepHistoryFor(isOff ? 0 : -1));
    phone.isHistoryOff[phone.userIndex] = isOff;
    if (isOff) phone.expectedRows[phone.userIndex] = [];
  },
  switchUser: (phone: SharedPhone) => phone.switchUser(),
  /**
   * The server ends the user's session during or after a dictation. Then another user signs in to
   * the main app.
   */
  async switchUserWhileDictating(phone: SharedPhone, isPassword: boolean, isResponseLost: boolean) {
    const word = await phone.startDictation(isPassword, isResponseLost);
    if (isResponseLost) await phone.stopDictation();
    await phone.switchUserInMainApp();
    phone.addExpectedRow(isResponseLost ? "error " : "dismissed ", isPassword);
    phone.userIndex = 1 - phone.userIndex;
    // The new user taps "Retry". This must not insert the previous user's failed dictation.
    phone.server.control.resetToDefaults();
    phone.server.control.addRule({ path: "/ai/voice_flow", text: word });
    phone.keyboard.retryDictation();
    await advanceTime(1000);
    expect(phone.textField.text).not.toContain(word);
  },
  async shiftClock(_: SharedPhone, isBackwards: boolean, isLargeShift: boolean) {
    const hours = isLargeShift ? 10_000 : 2;
    vi.setSystemTime(Date.now() + (isBackwards ? -hours : hours) * HOUR_MS);
  },
};

const actionArbitrary = fc.record({
  name: fc.constantFrom(...(Object.keys(ACTIONS) as (keyof typeof ACTIONS)[]), "dictate" as const),
  firstFlag: fc.nat(2).map((number) => number === 0),
  secondFlag: fc.boolean(),
  steps: fc.integer({ min: 1, max: 15 }),
});

fuzz(
  "after random user actions, each user's history and files contain exactly the expected dictations",
  { fullRuns: 100, quickRuns: 2 },
  async () => {
    const server = await startToneServer();
    const now = Date.now();
    vi.useFakeTimers({ now });
    return fc.asyncProperty(
      fc.array(actionArbitrary, { minLength: 1, maxLength: 8, size: "max" }),
      async (actions) => {
        vi.setSystemTime(now);
        const phone = new SharedPhone(server);
        await phone.openApps();
        try {
          for (const { name, firstFlag, secondFlag, steps } of actions) {
            await ACTIONS[name](phone, firstFlag, secondFlag, steps);
            await phone.checkStoredData();
          }
        } finally {
          phone.closeMainApp();
          phone.keyboard.killKeyboard();
        }
      },
    );
  },
);
