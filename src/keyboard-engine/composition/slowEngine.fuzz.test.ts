import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { KOREAN_SCHEMA } from "../../../phone/process/composing/schemas/korean";
import type { FakeTextField } from "../../../phone/testing/FakeTextField";
import { type Fault, FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { fuzz } from "../../../phone/testing/fuzz";
import { advanceTime, openTypingPage } from "./testing/openTypingPage";

afterEach(() => vi.useRealTimers());

/** Time between two key presses of a user who types very fast. */
const KEY_INTERVAL_MS = 12;
const MAX_ENGINE_DELAY_MS = 300;
/** Timeout for processing all key presses, even if every call of the engine is slow. */
const RUN_TIMEOUT_MS = 60_000;
const PINYIN_LETTERS = "nihaomazhongguoshide";

/** The keys to type on each page that has a composition engine. */
const KEYS_BY_PAGE: Record<string, string> = {
  "en-US:qwerty": "etaoinshrdluTHE",
  "zh-CN:pinyin_full": PINYIN_LETTERS,
  "zh-CN:pinyin_9key": "23456789",
  "zh-TW:pinyin_full": PINYIN_LETTERS,
  "ja-JP:kana_12key_flick": "あいかきさしたとなにのはもりるん",
  "ko-KR:dubeolsik": "qwertasdfgzxcvyuiophjklbnm",
};

const pageIdArbitrary = fc.constantFrom(...Object.keys(KEYS_BY_PAGE));

/**
 * Generates a list of faults for successive engine calls. After the last fault, the list starts
 * from the beginning.
 */
const createFaultsArbitrary = (...otherFaults: Fault[]) =>
  fc.array(
    fc.oneof(
      { weight: 8, arbitrary: fc.constant<Fault>({}) },
      { weight: 2, arbitrary: fc.constantFrom<Fault>({ delayMs: 80 }, ...otherFaults) },
    ),
    { minLength: 1, maxLength: 20 },
  );

/** A tap on a displayed candidate, or on a syllable of the nine-key layout. */
interface TapStep {
  word: number;
}

/** A tapped candidate or syllable, and the input that it was displayed for. */
interface TappedItem {
  text: string;
  inputAtTap: string;
  isSyllable: boolean;
}

/**
 * The host app sends the text as a message and clears the field without reporting this. `sentKey`
 * selects the first key of the next message.
 */
interface SendStep {
  sentKey: number;
}

type Step =
  { key: number } | TapStep | SendStep | "␣" | "⌫" | "⏎" | "turn" | "field" | "kill" | "killAtOnce";

const keyArbitrary = fc.record({ key: fc.nat(100) });
const tapArbitrary = fc.record({ word: fc.nat(20) });
const sendArbitrary = fc.record({ sentKey: fc.nat(100) });

const createStepsArbitrary = (touchArbitrary: fc.Arbitrary<Step>, ...otherSteps: Step[]) =>
  fc.array(
    fc.oneof(
      { weight: 30, arbitrary: touchArbitrary },
      { weight: otherSteps.length + 1, arbitrary: fc.constantFrom<Step>("turn", ...otherSteps) },
    ),
    { maxLength: 40, size: "max" },
  );

/**
 * Opens a keyboard whose engine can be slow or fail. `restartKeyboard` simulates a new keyboard
 * process.
 */
async function openFaultyKeyboard() {
  const phone = new FaultyPhone({ reportDelay: 100 });
  let page = await openTypingPage("en-US:qwerty", phone);
  vi.useFakeTimers({ toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
  let pendingCount = 0;
  let lastSentAt = Number.NEGATIVE_INFINITY;
  const trackWork = (work: Promise<unknown>) => {
    const pageAtStart = page;
    const finishWork = () => {
      if (pageAtStart === page) pendingCount--;
    };
    pendingCount++;
    work.then(finishWork, finishWork);
  };
  const waitForPendingWork = async () => {
    const deadline = Date.now() + RUN_TIMEOUT_MS;
    do {
      if (Date.now() > deadline) throw new Error("A key press was not processed in time.");
      await advanceTime(20);
    } while (pendingCount > 0);
  };
  /**
   * Waits for all key presses, then for engine calls that delayed reports of the host app may
   * trigger.
   */
  const waitUntilSettled = async () => {
    await waitForPendingWork();
    for (let elapsedMs = 0; elapsedMs < 2 * MAX_ENGINE_DELAY_MS; elapsedMs += 20)
      await advanceTime(20);
  };
  const hasJustSent = () => performance.now() - lastSentAt < 2 * MAX_ENGINE_DELAY_MS;
  return {
    set engineFaults(faults: Fault[]) {
      let callCount = 0;
      phone.getFault = (callName) =>
        (callName.startsWith("RimeEngineModule.") && faults[callCount++ % faults.length]) || {};
    },
    set onCallCompleted(listener: () => void) {
      phone.onCallCompleted = listener;
    },
    waitForPendingWork,
    waitUntilSettled,
    async openPage(id: string): Promise<FakeTextField> {
      const field = await page.focusNewField();
      trackWork(page.switchPage(id));
      await waitForPendingWork();
      return field;
    },
    async focusNewField(): Promise<FakeTextField> {
      // Users don't switch to another field right after the first letter of a message.
      if (hasJustSent()) await waitUntilSettled();
      return page.focusNewField();
    },
    /**
     * Sends the text, as in a chat app, and types `key` as the first key of the next message. Waits
     * for all pending letters first, because they would end up in the next message.
     */
    async sendText(key: string): Promise<string> {
      await waitUntilSettled();
      const field = phone.hostField.textField as FakeTextField;
      const { text } = field;
      field.text = "";
      field.select(0, 0);
      await advanceTime(200);
      phone.emit("keyboard", "onNativeTouchStart", { touches: [{ id: 0, x: 0, y: 0 }] });
      // Let the touch event reach the keyboard.
      await advanceTime(0);
      await advanceTime(60);
      trackWork(page.typeKeys(key));
      await advanceTime(60);
      lastSentAt = performance.now();
      return text;
    },
    typeKeys: (keys: string) => trackWork(page.typeKeys(keys)),
    tapItem({ word }: TapStep): TappedItem | undefined {
      // Ignore taps right after sending, because the keyboard may still display candidates for the
      // sent message.
      if (hasJustSent()) return undefined;
      const { candidates, composerSplits, input: inputAtTap } = page.getState();
      const syllables = composerSplits.split("|").filter(Boolean);
      const syllable = word % 2 ? syllables[word % syllables.length] : undefined;
      const candidate = syllable ? undefined : candidates[word % candidates.length];
      if (syllable) trackWork(page.tapItem(syllable));
      if (candidate) trackWork(page.tapItem(candidate, inputAtTap));
      const text = syllable ?? candidate?.text;
      return text === undefined ? undefined : { text, inputAtTap, isSyllable: Boolean(syllable) };
    },
    /**
     * Repeats a tap of the slow run in the fast run. If the input is different now, presses
     * additional keys to get the same result.
     */
    repeatTapWithKeys({ text, inputAtTap, isSyllable }: TappedItem): void {
      const { input, composerSplits } = page.getState();
      const isListed = [...page.getCandidateTexts(), ...composerSplits.split("|")].includes(text);
      const laterInput = input.startsWith(inputAtTap) ? input.slice(inputAtTap.length) : "";
      if (isListed) trackWork(page.typeKeys(`[${text}]`));
      // Tapping a syllable that is no longer listed has no effect.
      else if (isSyllable) return;
      else if (laterInput)
        trackWork(page.typeKeys(`${"⌫".repeat(laterInput.length)}[${text}]${laterInput}`));
      else if (input && input !== inputAtTap && inputAtTap.startsWith(input)) {
        trackWork(page.tapItem({ text, comment: "" }, inputAtTap));
      }
    },
    /** Switches to a page without an engine, types a letter there and switches back. */
    switchPageAndBack(id: string, letter: string): void {
      trackWork(page.engine.deactivate());
      trackWork(page.switchPage("de-DE:qwertz"));
      trackWork(page.typeKeys(letter));
      trackWork(page.engine.deactivate());
      trackWork(page.switchPage(id));
    },
    async restartKeyboard(id: string, field: FakeTextField): Promise<void> {
      // Disable all faults while the modules load. The fake clock is stopped then, so delayed calls
      // would never finish.
      const { getFault } = phone;
      phone.getFault = () => ({});
      pendingCount = 0;
      page = await openTypingPage(id, phone, field);
      phone.getFault = getFault;
    },
  };
}

fuzz(
  "typing produces the same text with a slow input method engine as with a fast one",
  { fullRuns: 10_000, quickRuns: 30 },
  async () => {
    const phone = await openFaultyKeyboard();
    return fc.asyncProperty(
      pageIdArbitrary,
      createStepsArbitrary(
        fc.oneof(
          { weight: 10, arbitrary: keyArbitrary },
          { weight: 2, arbitrary: tapArbitrary },
          sendArbitrary,
        ),
        ...(["␣", "␣", "⌫", "⌫", "⏎", "field"] as const),
      ),
      createFaultsArbitrary({ delayMs: MAX_ENGINE_DELAY_MS }),
      async (id, steps, faults) => {
        const tappedItems = new Map<Step, TappedItem | undefined>();
        const tapOrRepeat = (step: TapStep) => {
          const tappedItem = tappedItems.get(step);
          if (tappedItem) phone.repeatTapWithKeys(tappedItem);
          else if (!tappedItems.has(step)) tappedItems.set(step, phone.tapItem(step));
        };
        /**
         * Performs all steps and records the focused field's text after every native call. If a
         * field loses the focus while keys are being processed, it may contain the beginning of any
         * of these texts.
         */
        const typeSteps = async (intervalMs: number, sentTexts: string[]) => {
          const fields = [{ field: await phone.openPage(id), texts: [""] }];
          // Record the text after every call, not only after every key. A repeated tap may delete
          // letters one by one, and on the nine-key layout, each shorter input displays different
          // letters.
          phone.onCallCompleted = () => {
            const { field, texts } = fields.at(-1) as (typeof fields)[number];
            texts.push(field.text);
          };
          for (const step of steps) {
            if (typeof step === "object" && "sentKey" in step) {
              sentTexts.push(await phone.sendText(getKey(id, { key: step.sentKey })));
            } else if (step === "field")
              fields.push({ field: await phone.focusNewField(), texts: [""] });
            else if (step === "turn") phone.switchPageAndBack(id, "ß");
            else if (typeof step === "string") phone.typeKeys(step);
            else if ("word" in step) tapOrRepeat(step);
            else phone.typeKeys(getKey(id, step));
            if (intervalMs > 0) await advanceTime(intervalMs);
            else await phone.waitForPendingWork();
          }
          await phone.waitUntilSettled();
          return fields;
        };
        phone.engineFaults = faults;
        const sent = { slow: [] as string[], quick: [] as string[] };
        const slow = await typeSteps(KEY_INTERVAL_MS, sent.slow);
        phone.engineFaults = [{}];
        const quick = await typeSteps(0, sent.quick);
        expect(sent.slow).toEqual(sent.quick);
        const lastIndex = quick.length - 1;
        expect(slow[lastIndex]?.field.text).toBe(quick[lastIndex]?.field.text);
        for (const [index, { texts }] of quick.entries()) {
          const { text = "" } = slow[index]?.field ?? {};
          expect(texts.filter((candidate) => candidate.startsWith(text))).not.toEqual([]);
        }
      },
    );
  },
);

const getKey = (id: string, { key }: { key: number }): string => {
  const keys = KEYS_BY_PAGE[id] ?? "";
  return keys.charAt(key % keys.length);
};

const KOREAN_KEYS = new Map(KOREAN_SCHEMA.createRows?.().map(([letter, keys]) => [letter, keys]));
const T9_DIGITS = "22233344455566677778889999";

/**
 * Converts text back to the keys that it was typed with. Works only if no candidate was selected.
 */
function convertToKeys(id: string, text: string): string {
  const typedText = text.replaceAll(" ", "");
  if (id.startsWith("ko"))
    return [...typedText].map((letter) => KOREAN_KEYS.get(letter) ?? letter).join("");
  if (!id.endsWith("9key")) return typedText;
  return typedText.replace(/[a-z]/g, (letter) => T9_DIGITS.charAt(letter.charCodeAt(0) - 97));
}

/** Returns a regular expression that matches any prefix of `keys`. */
const createPrefixPattern = (keys: string): string =>
  [...keys].reduceRight((rest, key) => `(?:${key}${rest})?`, "");

fuzz(
  "typed letters are neither lost nor duplicated when the engine fails or the keyboard is killed",
  { fullRuns: 10_000, quickRuns: 30 },
  async () => {
    const phone = await openFaultyKeyboard();
    return fc.asyncProperty(
      pageIdArbitrary,
      createStepsArbitrary(keyArbitrary, "field", "kill", "killAtOnce"),
      createFaultsArbitrary({ shouldFail: true }, { isResultLost: true }),
      async (id, steps, faults) => {
        phone.engineFaults = [{}];
        let field = await phone.openPage(id);
        const fields = [{ field, typedPattern: "", pendingKeys: "" }];
        phone.engineFaults = faults;
        const getCurrentField = () => fields.at(-1) as (typeof fields)[number];
        const makePendingKeysOptional = () => {
          getCurrentField().typedPattern += createPrefixPattern(getCurrentField().pendingKeys);
          getCurrentField().pendingKeys = "";
        };
        for (const step of steps) {
          if (step === "field") {
            makePendingKeysOptional();
            field = await phone.focusNewField();
            fields.push({ field, typedPattern: "", pendingKeys: "" });
          } else if (step === "kill" || step === "killAtOnce") {
            if (step === "kill") await phone.waitForPendingWork();
            else makePendingKeysOptional();
            await phone.restartKeyboard(id, field);
          } else if (step === "turn") {
            phone.switchPageAndBack(id, "ß");
            getCurrentField().pendingKeys += "ß";
          } else if (typeof step !== "string" && "key" in step) {
            const key = getKey(id, step);
            phone.typeKeys(key);
            getCurrentField().pendingKeys += key;
          }
          await advanceTime(KEY_INTERVAL_MS);
        }
        await phone.waitForPendingWork();
        for (const { field, typedPattern, pendingKeys } of fields) {
          expect(convertToKeys(id, field.text)).toMatch(
            new RegExp(`^${typedPattern}${pendingKeys}$`),
          );
        }
      },
    );
  },
);
