// @vitest-environment jsdom
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";
import { FakeTextField } from "../../../../phone/testing/FakeTextField";
import { advanceTime, runTimersUntil } from "../../../../phone/testing/fakeTime";
import { findFilesContaining } from "../../../../phone/testing/findFilesContaining";
import {
  openVoiceKeyboard,
  startToneServer,
  type VoiceKeyboard,
} from "./testing/openVoiceKeyboard";

const PASSWORD_KEYBOARD_TYPE = 7;
const TEXT = "Open sesame.";
const realSetImmediate = setImmediate;

afterEach(() => void vi.useRealTimers());

async function open({ shouldFail = false } = {}) {
  const server = await startToneServer();
  vi.useFakeTimers({ now: Date.now() });
  const keyboard = await openVoiceKeyboard(server);
  const answer = shouldFail ? { drop: true, times: 0 } : { text: TEXT };
  server.control.addRule({ path: "/ws/rt_voice_flow", at: "result", ...answer });
  server.control.addRule({ path: "/ai/voice_flow", ...answer });
  return { server, keyboard, phone: keyboard.phone };
}

/** Performs a dictation, and waits until the server has returned the transcript or an error. */
async function dictate(keyboard: VoiceKeyboard, whileRecording = () => {}, afterStop = () => {}) {
  keyboard.tapVoiceButton();
  await advanceTime(1000);
  whileRecording();
  await advanceTime(1000);
  keyboard.tapVoiceButton();
  await advanceTime(0);
  afterStop();
  await untilAnswered(keyboard);
}

async function untilAnswered(keyboard: VoiceKeyboard) {
  while (["recording", "processing"].includes(keyboard.getRecorderState().status)) {
    await advanceTime(50);
    // The network works in real time and ignores the fake clock.
    await new Promise((resolve) => realSetImmediate(resolve));
  }
  await advanceTime(100);
}

const readRows = ({ voiceHistoryService }: VoiceKeyboard) =>
  runTimersUntil(voiceHistoryService.repository.getAll());

const listRecordings = ({ phone }: VoiceKeyboard) =>
  readdirSync(join(phone.folder, "documents/audio"));

/** Performs a dictation, and calls `change` at a certain point. */
type Scenario = (keyboard: VoiceKeyboard, change: () => void) => Promise<void>;

const whileRecording: Scenario = (keyboard, change) => dictate(keyboard, change);
const whileAwaited: Scenario = (keyboard, change) => dictate(keyboard, undefined, change);
const afterFailure: Scenario = async (keyboard, change) => {
  await dictate(keyboard);
  change();
  await advanceTime(100);
};

it.each<[string, Scenario, { shouldFail?: boolean; silent?: boolean }?]>([
  ["during the recording", whileRecording],
  ["while the keyboard waits for the transcript", whileAwaited],
  ["after the dictation has failed", afterFailure, { shouldFail: true }],
  [
    "during the recording, without notifying the keyboard",
    whileRecording,
    { shouldFail: true, silent: true },
  ],
  [
    "while the keyboard waits for the transcript, without notifying the keyboard",
    whileAwaited,
    { silent: true },
  ],
])(
  "stores no transcript, audio or history row if the field becomes a password field %s",
  async (...testCase) => {
    const [_, runScenario, { shouldFail, silent } = {}] = testCase;
    const { keyboard, phone } = await open({ shouldFail });
    await runScenario(keyboard, () => {
      phone.textField.keyboardType = PASSWORD_KEYBOARD_TYPE;
      if (!silent) phone.changeHostText("> ");
    });
    expect(phone.textField.text).toBe(`${silent ? "" : "> "}${shouldFail ? "" : TEXT}`);
    expect(await readRows(keyboard)).toEqual([]);
    phone.blurField();
    await advanceTime(1000);
    expect(listRecordings(keyboard)).toEqual([]);
    expect(findFilesContaining(phone.folder, "sesame")).toEqual([]);
    keyboard.killKeyboard();
  },
);

/**
 * Focuses another field, as if the user had tapped it. The keyboard can already read the new field
 * before it receives the focus event.
 */
function tapField({ phone, keyboardInputService }: VoiceKeyboard, field: FakeTextField) {
  const { emit, afterDelivery } = phone;
  const later = (run: () => void) => void setTimeout(run, 10);
  phone.emit = (...event) => later(() => emit.apply(phone, event));
  phone.afterDelivery = later;
  phone.focusField(field);
  Object.assign(phone, { emit, afterDelivery });
  keyboardInputService.getInputContext().catch(() => {});
}

/** Turns the field into a password field and reports it again, as some host apps do. */
function announceAgain({ phone }: VoiceKeyboard) {
  phone.textField.keyboardType = PASSWORD_KEYBOARD_TYPE;
  phone.keyboard.show();
}

const whenTextArrives: Scenario = async (keyboard, change) => {
  const stop = keyboard.useDictation.subscribe(({ status }) => {
    if (status !== "success") return;
    stop();
    change();
  });
  await dictate(keyboard);
};

it.each<[string, Scenario, { shouldFail?: boolean; isAnnouncedAgain?: boolean }?]>([
  ["the user taps a password field during the recording", whileRecording],
  ["the user taps a password field while the keyboard waits for the transcript", whileAwaited],
  ["the user taps a password field when the transcript arrives", whenTextArrives],
  [
    "the user taps a password field after the dictation has failed",
    afterFailure,
    { shouldFail: true },
  ],
  [
    "the host app reports the field again as a password field",
    whileRecording,
    { isAnnouncedAgain: true },
  ],
])(
  'keeps a dictation for "Retry" instead of inserting it into a password field if %s',
  async (...row) => {
    const [_, act, { shouldFail, isAnnouncedAgain } = {}] = row;
    const { server, keyboard, phone } = await open({ shouldFail });
    const password = isAnnouncedAgain
      ? phone.textField
      : new FakeTextField(undefined, PASSWORD_KEYBOARD_TYPE);
    await act(keyboard, () =>
      isAnnouncedAgain ? announceAgain(keyboard) : tapField(keyboard, password),
    );
    const status = shouldFail ? "error" : "transcript";
    expect(await readRows(keyboard)).toMatchObject([
      { status, refined_text: shouldFail ? "" : TEXT },
    ]);
    expect(listRecordings(keyboard)).toHaveLength(1);

    server.control.resetToDefaults();
    server.control.addRule({ path: "/ai/voice_flow", text: TEXT });
    const next = new FakeTextField();
    phone.focusField(next);
    await advanceTime(100);
    keyboard.retryDictation();
    await advanceTime(100);
    await untilAnswered(keyboard);
    expect([next.text, password.text]).toEqual([TEXT, ""]);
    phone.blurField();
    await advanceTime(1000);
    expect(await readRows(keyboard)).toMatchObject([{ status: "transcript", refined_text: TEXT }]);
    expect(listRecordings(keyboard)).toHaveLength(1);
    keyboard.killKeyboard();
  },
);

it("keeps a finished dictation in the history if its field later becomes a password field", async () => {
  const { keyboard, phone } = await open();
  await dictate(keyboard);
  phone.textField.keyboardType = PASSWORD_KEYBOARD_TYPE;
  phone.changeHostText("");
  await advanceTime(5000);
  expect(await readRows(keyboard)).toMatchObject([{ refined_text: TEXT }]);
  keyboard.killKeyboard();
});
