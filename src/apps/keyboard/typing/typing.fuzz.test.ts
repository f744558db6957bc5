import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { getNextKanaForm } from "../../../../phone/process/composing/schemas/kana";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";
import { fuzz } from "../../../../phone/testing/fuzz";
import { startKeyboard } from "./testing/openTypingPage";

afterEach(() => vi.useRealTimers());

/** Keys of the German layout and the characters that they type after a long press. */
const LONG_PRESS_CHARACTERS: Record<string, string> = {
  a: "ä",
  s: "ß",
  o: "ö",
  e: "è",
  t: "t",
  k: "k",
  m: "m",
};
const LONG_PRESS_DELAY_MS = 300;
const BACKSPACE_REPEAT = { delayMs: 400, intervalMs: 80 };
const MAX_DOUBLE_TAP_DELAY_MS = 350;

interface Tap {
  key: string;
  /**
   * Time since the previous touch or, if `shouldWaitForLift` is true, since all fingers have
   * lifted.
   */
  delayMs: number;
  shouldWaitForLift: boolean;
  holdMs: number;
  /** Whether the finger slides down from the key before it lifts. */
  shouldSlide: boolean;
  isCancelled: boolean;
}

const quickDelayArbitrary = fc.integer({ min: 30, max: 150 });
/**
 * Delays that differ by at least 10 ms from the duration of any long press, so that the expected
 * text is unambiguous.
 */
const slowDelayArbitrary = fc.integer({ min: 8, max: 40 }).map((steps) => 20 * steps + 10);
const delayArbitrary = fc.oneof({ weight: 6, arbitrary: quickDelayArbitrary }, slowDelayArbitrary);
const createChanceArbitrary = (count: number) => fc.nat(count - 1).map((value) => value === 0);

const tapArbitrary = fc.record<Tap>({
  key: fc.constantFrom(...Object.keys(LONG_PRESS_CHARACTERS), "space", "backspace", "shift"),
  delayMs: delayArbitrary,
  shouldWaitForLift: createChanceArbitrary(3),
  holdMs: delayArbitrary,
  shouldSlide: createChanceArbitrary(10),
  isCancelled: createChanceArbitrary(20),
});

/**
 * Several taps, followed by one of these actions: nothing, a short swipe that doesn't change the
 * page, a long swipe to the next page, or sending the text, after which the host app clears the
 * field without reporting it.
 */
const burstArbitrary = fc.record({
  taps: fc.array(tapArbitrary, { minLength: 1, maxLength: 40, size: "max" }),
  followUp: fc.constantFrom("nothing", "little", "whole", "send"),
});

/**
 * Calculates the expected text. Only one key can be pressed at a time, so touching the next key
 * types the previous one.
 */
class TypingModel {
  text = "";
  #shiftState: "off" | "once" | "locked" = "off";
  /**
   * Whether automatic capitalisation is still active. It ends with the first letter or the first
   * tap on shift. The test types no full stops, so a sentence begins only in an empty field.
   */
  #hasAutoShift = true;
  #shiftTappedAt = Number.NEGATIVE_INFINITY;
  #heldKey: { key: string; finger: number; pressedAt: number } | null = null;

  press(key: string, finger: number): void {
    this.#finishPress(false);
    this.#heldKey = { key, finger, pressedAt: Date.now() };
  }

  lift(finger: number, isCancelled: boolean): void {
    if (this.#heldKey?.finger !== finger) return;
    if (isCancelled) this.#repeatBackspace();
    else this.#finishPress(true);
    this.#heldKey = null;
  }

  openPage(): void {
    this.#hasAutoShift = true;
    this.#shiftTappedAt = Number.NEGATIVE_INFINITY;
  }

  sendText(): void {
    this.text = "";
    this.#hasAutoShift = true;
  }

  #finishPress(isLifted: boolean): void {
    if (!this.#heldKey) return;
    const { key, pressedAt } = this.#heldKey;
    const duration = Date.now() - pressedAt;
    if (key === "shift") this.#tapShift();
    else if (key === "space") this.text += duration < LONG_PRESS_DELAY_MS ? " " : "";
    else if (key === "backspace") this.#repeatBackspace() || this.#deleteCharacters(1);
    else
      this.#typeLetter(
        isLifted && duration >= LONG_PRESS_DELAY_MS ? (LONG_PRESS_CHARACTERS[key] ?? "") : key,
      );
  }

  #applyAutoShift(): void {
    if (this.#hasAutoShift && this.#shiftState !== "locked") {
      this.#shiftState = this.text.trim() === "" ? "once" : "off";
    }
    this.#hasAutoShift = false;
  }

  #typeLetter(letter: string): void {
    this.#applyAutoShift();
    if (this.#shiftState === "off") this.text += letter;
    else this.text += letter === "ß" ? "ẞ" : letter.toUpperCase();
    if (this.#shiftState === "once") this.#shiftState = "off";
    this.#shiftTappedAt = Number.NEGATIVE_INFINITY;
  }

  #tapShift(): void {
    this.#applyAutoShift();
    const isDouble =
      Date.now() - this.#shiftTappedAt < MAX_DOUBLE_TAP_DELAY_MS && this.#shiftState !== "locked";
    this.#shiftTappedAt = Date.now();
    if (isDouble) this.#shiftState = "locked";
    else this.#shiftState = this.#shiftState === "off" ? "once" : "off";
  }

  #repeatBackspace(): number {
    if (this.#heldKey?.key !== "backspace") return 0;
    const duration = Date.now() - this.#heldKey.pressedAt - BACKSPACE_REPEAT.delayMs;
    const count = duration < 0 ? 0 : Math.floor(duration / BACKSPACE_REPEAT.intervalMs) + 1;
    this.#deleteCharacters(count);
    return count;
  }

  #deleteCharacters(count: number): void {
    if (count === 0 || this.text === "") return;
    if (count >= this.text.length) this.sendText();
    else this.text = this.text.slice(0, -count);
  }
}

fuzz(
  "types the correct letters when the touches of two thumbs overlap",
  { fullRuns: 10_000, quickRuns: 20 },
  async () => {
    const openPage = await startKeyboard();
    return fc
      .asyncProperty(
        fc.array(burstArbitrary, { maxLength: 4 }),
        fc.boolean(),
        async (bursts, isViewTouchFirst) => {
          const page = await openPage("ime:de-DE:qwertz", "", { isViewTouchFirst });
          const model = new TypingModel();
          const keyCenters = new Map(
            [...Object.keys(LONG_PRESS_CHARACTERS), "space", "backspace", "shift"].map((key) => [
              key,
              page.getKeyCenter(key in LONG_PRESS_CHARACTERS ? key.toUpperCase() : key),
            ]),
          );
          const getKeyCenter = (key: string) => keyCenters.get(key) as { x: number; y: number };

          const performTaps = async (taps: Tap[]) => {
            const pendingLifts: { finger: number; at: number; tap: Tap }[] = [];
            const liftFingersUntil = async (endTime: number) => {
              for (;;) {
                const nextLift = pendingLifts.sort((a, b) => a.at - b.at)[0];
                if (!nextLift || nextLift.at > endTime) return;
                pendingLifts.shift();
                await page.advanceTime(Math.max(0, nextLift.at - Date.now()));
                const { finger, tap } = nextLift;
                if (tap.shouldSlide && tap.key !== "space") await page.slideFinger(0, 80, finger);
                model.lift(finger, tap.isCancelled);
                await (tap.isCancelled ? page.cancelTouch(finger) : page.liftFinger(finger));
              }
            };
            for (const tap of taps) {
              if (tap.shouldWaitForLift) await liftFingersUntil(Number.POSITIVE_INFINITY);
              const pressAt = Date.now() + tap.delayMs;
              await liftFingersUntil(pressAt);
              await page.advanceTime(Math.max(0, pressAt - Date.now()));
              const busyFingers = new Set(pendingLifts.map(({ finger }) => finger));
              const finger =
                [0, 1, 2, 3, 4, 5, 6, 7, 8, 9].find((id) => !busyFingers.has(id)) ?? 10;
              model.press(tap.key, finger);
              await page.press(getKeyCenter(tap.key), finger);
              pendingLifts.push({ finger, at: Date.now() + tap.holdMs, tap });
            }
            await liftFingersUntil(Number.POSITIVE_INFINITY);
            await page.advanceTime(500);
          };

          const swipePage = async (distance: number) => {
            await page.press(getKeyCenter("t"));
            await page.slideFinger(distance / 2);
            await page.advanceTime(distance > 150 ? 30 : 250);
            await page.slideFinger(distance / 2);
            await page.liftFinger();
            await page.advanceTime(1000);
          };

          for (const { taps, followUp } of bursts) {
            await performTaps(taps);
            if (followUp === "little") await swipePage(90);
            if (followUp === "send" && model.text !== "") {
              page.field.replace(0, page.field.text.length, "");
              model.sendText();
              await page.advanceTime(500);
            }
            if (followUp !== "whole") continue;
            await swipePage(200);
            expect(page.getPageIndex()).toBe(1);
            await page.press(getKeyCenter("t"));
            await page.liftFinger();
            await swipePage(200);
            expect(page.getPageIndex()).toBe(0);
            model.openPage();
          }
          await page.closePage();
          expect(page.field.text).toBe(model.text);
        },
      )
      .afterEach(() => void vi.useRealTimers());
  },
);

const lateTapArbitrary = fc.record({
  key: fc.constantFrom("a", "o", "t", "space", "backspace"),
  holdMs: fc.integer({ min: 20, max: 290 }),
  delayMs: quickDelayArbitrary,
  /** How long the JS thread is blocked after the finger has touched down. */
  blockedMs: fc.oneof(fc.constant(0), fc.integer({ min: 300, max: 470 })),
});

fuzz(
  "doesn't mistake a tap for a long press when touch events are delayed",
  { fullRuns: 10_000, quickRuns: 20 },
  async () => {
    const openPage = await startKeyboard();
    return fc
      .asyncProperty(
        fc.array(lateTapArbitrary, { minLength: 1, maxLength: 20 }),
        fc.boolean(),
        async (taps, isViewTouchFirst) => {
          const page = await openPage("ime:de-DE:qwertz", "x", { isViewTouchFirst });
          const keys = ["a", "o", "t", "space", "backspace"];
          const keyCenters = new Map(keys.map((key) => [key, page.getKeyCenter(key)]));
          let text = "x";
          let isNextCapital = false;
          for (const { key, holdMs, delayMs, blockedMs } of taps) {
            await page.press(keyCenters.get(key) as { x: number; y: number });
            if (blockedMs > 0) page.blockJsThread(blockedMs);
            await page.advanceTime(holdMs);
            await page.liftFinger();
            await page.advanceTime(Math.max(delayMs, blockedMs + 20 - holdMs));
            if (key === "backspace") {
              isNextCapital ||= text.length === 1;
              text = text.slice(0, -1);
            } else if (key === "space") text += " ";
            else {
              text += isNextCapital ? key.toUpperCase() : key;
              isNextCapital = false;
            }
          }
          await page.advanceTime(500);
          await page.closePage();
          expect(page.field.text).toBe(text);
        },
      )
      .afterEach(() => void vi.useRealTimers());
  },
);

/** Letters that the test types with each input method, and the labels of their keys. */
const LETTER_KEYS: Record<string, Record<string, string>> = {
  "en-US:qwerty": { t: "t", h: "h", e: "e", a: "a", n: "n", o: "o" },
  "zh-CN:pinyin_full": { n: "n", i: "i", h: "h", a: "a", o: "o", z: "z" },
  "zh-CN:pinyin_9key": { 2: "ABC", 3: "DEF", 4: "GHI", 6: "MNO", 9: "WXYZ" },
};

const touchArbitrary = fc.record({
  target: fc.oneof(
    { weight: 6, arbitrary: fc.constant("key") },
    fc.constantFrom("word", "panel", "again", "again", "column"),
  ),
  /** Index of the key or candidate. It wraps around if there are fewer items. */
  itemIndex: fc.nat(5),
  delayMs: quickDelayArbitrary,
  holdMs: quickDelayArbitrary,
});

type TypingPage = Awaited<ReturnType<Awaited<ReturnType<typeof startKeyboard>>>>;
type EngineService = Parameters<Parameters<TypingPage["enqueueTyping"]>[0]>[0];

fuzz(
  "inserts letters, candidates and symbols in touch order when the touches of two thumbs overlap",
  { fullRuns: 10_000, quickRuns: 20 },
  async () => {
    const openPage = await startKeyboard();
    return fc
      .asyncProperty(
        fc.constantFrom(...Object.keys(LETTER_KEYS)),
        fc.array(touchArbitrary, { maxLength: 30, size: "max" }),
        fc.boolean(),
        async (id, touches, isViewTouchFirst) => {
          const openComposingPage = () =>
            openPage(`ime:${id}`, "x ", { hasEngine: true, isViewTouchFirst });
          /** Expected actions, in the order in which the fingers touched down. */
          const expectedActions: ((engine: EngineService) => Promise<unknown>)[] = [];
          const page = await openComposingPage();
          const letterKeys = Object.entries(LETTER_KEYS[id] ?? {});
          const composerCenter = id.endsWith("9key") && page.getKeyCenter("composerPanel");

          let lastPoint = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
          let lastFinger = 0;
          const pressTarget = async (
            finger: number,
            point: typeof lastPoint,
            select: () => void,
          ) => {
            lastPoint = point;
            lastFinger = finger;
            await page.press(point, finger, select);
          };
          const pressCandidate = async (finger: number, itemIndex: number, isInPanel: boolean) => {
            if (isInPanel && page.getCandidate(0)) {
              await page.press({ x: 380, y: 38 }, finger, page.openCandidatePanel);
              await page.liftFinger(finger);
            }
            const target = page.getCandidate(itemIndex);
            if (!target) return false;
            const { candidate, input } = target;
            expectedActions.push((engine) => engine.selectCandidate(candidate, input));
            // Use a position in the panel that is far from all keys and syllables that the test
            // presses. Otherwise, the next press could be ignored as the second tap of a double
            // tap.
            const point = isInPanel ? { x: 27, y: 90 } : { x: 40 + 60 * (itemIndex % 6), y: 38 };
            await pressTarget(finger, { ...point, at: Date.now() }, () => {
              target.select();
              page.closeCandidatePanel();
            });
            return true;
          };
          const performTouch = async (
            { target, itemIndex }: (typeof touches)[number],
            finger: number,
          ) => {
            if (target === "word" || target === "panel")
              return pressCandidate(finger, itemIndex, target === "panel");
            if (target === "again") {
              const { y, at } = lastPoint;
              // Two taps aren't a double tap if too much time has passed, or if the first finger is
              // still down.
              if (Date.now() - at > 350 || liftTimes[lastFinger] !== null) return false;
              // In the toolbar, the second tap selects the candidate that is now at this position.
              // The panel has already closed, so there the second tap hits a key, which must ignore
              // it.
              if (y < 64) return pressCandidate(finger, itemIndex, false);
              lastFinger = finger;
              await page.press({ ...lastPoint }, finger);
              return true;
            }
            if (target === "column") {
              if (!composerCenter || page.getInfoState().isCandidatePanelOpen) return false;
              const [syllable] = page.getEngineState().composerSplits.split("|");
              const select = (engine: EngineService) =>
                syllable ? engine.confirmT9Syllable(syllable) : page.insertSymbol("，");
              expectedActions.push(select);
              await pressTarget(finger, { ...composerCenter, at: 0 }, () =>
                page.enqueueTyping(select),
              );
              return true;
            }
            if (page.getInfoState().isCandidatePanelOpen) return false;
            const [letter, label] = letterKeys[itemIndex % letterKeys.length] as [string, string];
            expectedActions.push((engine) => engine.processChar(letter));
            await page.press(page.getKeyCenter(label), finger);
            return true;
          };

          const liftTimes: (number | null)[] = [null, null];
          const liftFingersUntil = async (endTime: number) => {
            for (;;) {
              const dueTimes = liftTimes.map((liftTime) => liftTime ?? Number.POSITIVE_INFINITY);
              const nextLiftTime = Math.min(...dueTimes);
              if (nextLiftTime > endTime) return;
              const finger = dueTimes.indexOf(nextLiftTime);
              liftTimes[finger] = null;
              await page.advanceTime(Math.max(0, nextLiftTime - Date.now()));
              await page.liftFinger(finger);
            }
          };
          for (const [index, touch] of touches.entries()) {
            const finger = index % 2;
            const pressAt = Date.now() + touch.delayMs;
            await liftFingersUntil(pressAt);
            // The same thumb must lift before it can touch another point.
            if (liftTimes[finger] !== null) await liftFingersUntil(liftTimes[finger] ?? 0);
            await page.advanceTime(Math.max(0, pressAt - Date.now()));
            if (await performTouch(touch, finger)) liftTimes[finger] = Date.now() + touch.holdMs;
          }
          await liftFingersUntil(Number.MAX_SAFE_INTEGER);
          await page.advanceTime(500);
          await page.closePage();

          const slowPage = await openComposingPage();
          for (const action of expectedActions) {
            slowPage.enqueueTyping(action);
            await slowPage.advanceTime(50);
          }
          await slowPage.closePage();
          expect(page.field.text).toBe(slowPage.field.text);
        },
      )
      .afterEach(() => void vi.useRealTimers());
  },
);

/** Characters of each key: for a tap, then for flicks to the left, up, to the right and down. */
const KANA_KEYS = [
  "かきくけこ",
  "さしすせそ",
  "たちつてと",
  "なにぬねの",
  "はひふへほ",
  "わをんー",
];
const FLICK_OFFSETS = [
  [0, 0],
  [-30, 0],
  [0, -30],
  [30, 0],
  [0, 30],
] as const;
const FLICK_CROSS_DELAY_MS = 300;
const CONSECUTIVE_TAP_WINDOW_MS = 500;

const kanaTapArbitrary = fc.record({
  key: fc.oneof(
    { weight: 8, arbitrary: fc.constantFrom(...KANA_KEYS) },
    fc.constantFrom("小", "⌫"),
  ),
  flickIndex: fc.oneof({ weight: 2, arbitrary: fc.constant(0) }, fc.nat(4)),
  delayMs: fc.oneof({ weight: 6, arbitrary: quickDelayArbitrary }, fc.constantFrom(350, 700)),
  flickDelayMs: fc.integer({ min: 5, max: 100 }),
  holdMs: fc.oneof({ weight: 6, arbitrary: fc.integer({ min: 110, max: 220 }) }, fc.constant(350)),
});
type KanaTap = typeof kanaTapArbitrary extends fc.Arbitrary<infer Value> ? Value : never;

/** Calculates the expected text for Japanese input with two thumbs. */
class KanaModel {
  #committedText = "";
  #composingText = "";
  #lastTap: { key: string; index: number; typedAt: number } | null = null;

  get text(): string {
    return this.#committedText + this.#composingText;
  }

  type(key: string, flickIndex: number | null, pressedAt: number): void {
    const lastTap = this.#lastTap;
    this.#lastTap = null;
    if (key === "小") this.#changeLastKana();
    else if (key === "⌫") this.#deleteCharacter();
    else if (flickIndex !== null) this.#composingText += key.charAt(flickIndex) || key.charAt(0);
    else {
      const isConsecutiveTap =
        lastTap?.key === key && pressedAt - lastTap.typedAt <= CONSECUTIVE_TAP_WINDOW_MS;
      const index = isConsecutiveTap ? (lastTap.index + 1) % key.length : 0;
      if (isConsecutiveTap) this.#composingText = this.#composingText.slice(0, -1);
      this.#composingText += key.charAt(index);
      this.#lastTap = { key, index, typedAt: Date.now() };
    }
  }

  #changeLastKana(): void {
    if (this.#composingText === "") this.#committedText += "^_^";
    else
      this.#composingText =
        this.#composingText.slice(0, -1) + getNextKanaForm(this.#composingText.slice(-1));
  }

  #deleteCharacter(): void {
    if (this.#composingText === "") this.#committedText = this.#committedText.slice(0, -1);
    else this.#composingText = this.#composingText.slice(0, -1);
  }
}

fuzz(
  "types the correct kana when the touches of two thumbs overlap and the composition engine is slow",
  { fullRuns: 10_000, quickRuns: 20 },
  async () => {
    const phone = new FaultyPhone({ reportDelay: 60 });
    const openPage = await startKeyboard(phone);
    const tapsArbitrary = fc.array(kanaTapArbitrary, { maxLength: 40, size: "max" });
    /**
     * Messages that the user types one after another. After each one, the host app clears the field
     * without reporting it.
     */
    const textsArbitrary = fc.array(tapsArbitrary, { minLength: 1, maxLength: 3 });
    const delaysArbitrary = fc.array(fc.constantFrom(0, 0, 0, 0, 0, 80, 200), { minLength: 1 });
    return fc
      .asyncProperty(textsArbitrary, delaysArbitrary, async (texts, delays) => {
        const page = await openPage("ime:ja-JP:kana_12key_flick", "", { hasEngine: true });
        let callCount = 0;
        phone.getFault = (callName) =>
          callName.startsWith("RimeEngineModule.")
            ? { delayMs: delays[callCount++ % delays.length] }
            : {};
        const getKeyCenter = ({ key }: KanaTap) =>
          page.getKeyCenter({ 小: "^_^", "⌫": "backspace" }[key] ?? key.charAt(0));

        const typedTexts: string[] = [];
        const expectedTexts: string[] = [];
        const typeText = async (taps: KanaTap[]) => {
          const model = new KanaModel();
          let heldKey: {
            tap: KanaTap;
            finger: number;
            at: number;
            flickIndex: number | null;
          } | null = null;
          const finishPress = (isLifted: boolean) => {
            if (!heldKey) return;
            const { tap, at, flickIndex } = heldKey;
            // If the flick cross is open, lifting the finger in its centre selects the key's first
            // character.
            const isCrossOpen = isLifted && Date.now() - at >= FLICK_CROSS_DELAY_MS;
            model.type(tap.key, flickIndex ?? (isCrossOpen ? 0 : null), at);
            heldKey = null;
          };
          const startedAt = Date.now();
          let elapsedMs = 0;
          const pressTimes = taps.map((tap) => {
            elapsedMs += tap.delayMs;
            return elapsedMs;
          });
          const events = taps.flatMap((tap, index) => {
            const at = pressTimes[index] ?? 0;
            const finger = index % 2;
            // The same thumb must lift before it can press another key.
            const nextPressAt = (pressTimes[index + 2] ?? Number.POSITIVE_INFINITY) - 5;
            const flickAt = at + tap.flickDelayMs;
            return [
              { at, kind: "press", tap, finger },
              ...(tap.flickIndex > 0 && flickAt < nextPressAt
                ? [{ at: flickAt, kind: "flick", tap, finger }]
                : []),
              { at: Math.min(at + tap.holdMs, nextPressAt), kind: "lift", tap, finger },
            ];
          });
          for (const { at, kind, tap, finger } of events.sort((a, b) => a.at - b.at)) {
            await page.advanceTime(Math.max(0, startedAt + at - Date.now()));
            if (kind === "press") {
              finishPress(false);
              heldKey = { tap, finger, at: Date.now(), flickIndex: null };
              await page.press(getKeyCenter(tap), finger);
            } else if (kind === "flick") {
              if (heldKey?.finger === finger && KANA_KEYS.includes(tap.key))
                heldKey.flickIndex = tap.flickIndex;
              const [x, y] = FLICK_OFFSETS[tap.flickIndex] ?? [0, 0];
              await page.slideFinger(x, y, finger);
            } else {
              if (heldKey?.finger === finger) finishPress(true);
              await page.liftFinger(finger);
            }
          }
          await page.advanceTime(10_000);
          typedTexts.push(page.field.text);
          expectedTexts.push(model.text);
        };
        for (const taps of texts) {
          page.field.replace(0, page.field.text.length, "");
          await page.advanceTime(300);
          // Each message begins with a kana, because the other two keys change existing text.
          const firstKanaIndex = taps.findIndex(({ key }) => KANA_KEYS.includes(key));
          await typeText(firstKanaIndex < 0 ? [] : taps.slice(firstKanaIndex));
        }
        await page.closePage();
        expect(typedTexts).toEqual(expectedTexts);
      })
      .afterEach(() => void vi.useRealTimers());
  },
);
