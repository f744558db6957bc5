import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { nextForm } from "../../../../phone/process/composing/schemas/kana";
import { FaultyPhone } from "../../../../phone/testing/FaultyPhone";
import { fuzz } from "../../../../phone/testing/fuzz";
import { startKeyboard } from "./testing/openTypingPage";

afterEach(() => vi.useRealTimers());

/** Keys of the German page, with what they type when they are held. */
const LETTERS: Record<string, string> = { a: "ä", s: "ß", o: "ö", e: "è", t: "t", k: "k", m: "m" };
const ACCENTS_AFTER = 300;
const DELETES = { after: 400, every: 80 };
const DOUBLE_TAP = 350;

interface Tap {
  key: string;
  /** Since the touch before, or since every finger has lifted. */
  after: number;
  waits: boolean;
  hold: number;
  /** Down and off the key. */
  slides: boolean;
  isCancelled: boolean;
}

const quick = fc.integer({ min: 30, max: 150 });
/** Never close to the moment at which a held key does something. */
const slow = fc.integer({ min: 8, max: 40 }).map((steps) => 20 * steps + 10);
const time = fc.oneof({ weight: 6, arbitrary: quick }, slow);
const oneIn = (count: number) => fc.nat(count - 1).map((chance) => chance === 0);

const tap = fc.record<Tap>({
  key: fc.constantFrom(...Object.keys(LETTERS), "space", "backspace", "shift"),
  after: time,
  waits: oneIn(3),
  hold: time,
  slides: oneIn(10),
  isCancelled: oneIn(20),
});

/**
 * A finger that leaves its key at once moves the page: a little and back, or to the next one.
 * Or the person sends the text, and the app says nothing of it.
 */
const burst = fc.record({
  taps: fc.array(tap, { minLength: 1, maxLength: 40, size: "max" }),
  next: fc.constantFrom("nothing", "little", "whole", "send"),
});

/** What the person means: one key is held at a time, and the next one types it. */
class Model {
  text = "";
  #shift: "off" | "once" | "locked" = "off";
  /** Until the page's first letter. Nobody here types a sentence's end. */
  #followsText = true;
  #shiftTappedAt = Number.NEGATIVE_INFINITY;
  #held: { key: string; finger: number; at: number } | null = null;

  press(key: string, finger: number): void {
    this.#finish(false);
    this.#held = { key, finger, at: Date.now() };
  }

  lift(finger: number, isCancelled: boolean): void {
    if (this.#held?.finger !== finger) return;
    if (isCancelled) this.#deleteWhileHeld();
    else this.#finish(true);
    this.#held = null;
  }

  openPage(): void {
    this.#followsText = true;
    this.#shiftTappedAt = Number.NEGATIVE_INFINITY;
  }

  send(): void {
    this.text = "";
    this.#followsText = true;
  }

  #finish(isLifted: boolean): void {
    if (!this.#held) return;
    const { key, at } = this.#held;
    const duration = Date.now() - at;
    if (key === "shift") this.#tapShift();
    else if (key === "space") this.text += duration < ACCENTS_AFTER ? " " : "";
    else if (key === "backspace") this.#deleteWhileHeld() || this.#delete(1);
    else this.#type(isLifted && duration >= ACCENTS_AFTER ? (LETTERS[key] ?? "") : key);
  }

  #settleShift(): void {
    if (this.#followsText && this.#shift !== "locked") {
      this.#shift = this.text.trim() === "" ? "once" : "off";
    }
    this.#followsText = false;
  }

  #type(letter: string): void {
    this.#settleShift();
    if (this.#shift === "off") this.text += letter;
    else this.text += letter === "ß" ? "ẞ" : letter.toUpperCase();
    if (this.#shift === "once") this.#shift = "off";
    this.#shiftTappedAt = Number.NEGATIVE_INFINITY;
  }

  #tapShift(): void {
    this.#settleShift();
    const isDouble = Date.now() - this.#shiftTappedAt < DOUBLE_TAP && this.#shift !== "locked";
    this.#shiftTappedAt = Date.now();
    if (isDouble) this.#shift = "locked";
    else this.#shift = this.#shift === "off" ? "once" : "off";
  }

  #deleteWhileHeld(): number {
    if (this.#held?.key !== "backspace") return 0;
    const duration = Date.now() - this.#held.at - DELETES.after;
    const count = duration < 0 ? 0 : Math.floor(duration / DELETES.every) + 1;
    this.#delete(count);
    return count;
  }

  #delete(count: number): void {
    if (count === 0 || this.text === "") return;
    if (count >= this.text.length) this.send();
    else this.text = this.text.slice(0, -count);
  }
}

fuzz("two thumbs type what they touch", { all: 10_000, share: 20 }, async () => {
  const openPage = await startKeyboard();
  return fc
    .asyncProperty(
      fc.array(burst, { maxLength: 4 }),
      fc.boolean(),
      async (bursts, feelsViewsFirst) => {
        const page = await openPage("ime:de-DE:qwertz", "", { feelsViewsFirst });
        const model = new Model();
        const places = new Map(
          [...Object.keys(LETTERS), "space", "backspace", "shift"].map((key) => [
            key,
            page.key(key in LETTERS ? key.toUpperCase() : key),
          ]),
        );
        const place = (key: string) => places.get(key) as { x: number; y: number };

        const run = async (taps: Tap[]) => {
          const lifts: { finger: number; at: number; tap: Tap }[] = [];
          const liftUntil = async (latest: number) => {
            for (;;) {
              const next = lifts.sort((one, other) => one.at - other.at)[0];
              if (!next || next.at > latest) return;
              lifts.shift();
              await page.pass(Math.max(0, next.at - Date.now()));
              const { finger, tap } = next;
              if (tap.slides && tap.key !== "space") await page.slide(0, 80, finger);
              model.lift(finger, tap.isCancelled);
              await (tap.isCancelled ? page.cancel(finger) : page.lift(finger));
            }
          };
          for (const tap of taps) {
            if (tap.waits) await liftUntil(Number.POSITIVE_INFINITY);
            const at = Date.now() + tap.after;
            await liftUntil(at);
            await page.pass(Math.max(0, at - Date.now()));
            const busy = new Set(lifts.map(({ finger }) => finger));
            const finger = [0, 1, 2, 3, 4, 5, 6, 7, 8, 9].find((each) => !busy.has(each)) ?? 10;
            model.press(tap.key, finger);
            await page.press(place(tap.key), finger);
            lifts.push({ finger, at: Date.now() + tap.hold, tap });
          }
          await liftUntil(Number.POSITIVE_INFINITY);
          await page.pass(500);
        };

        const swipe = async (distance: number) => {
          await page.press(place("t"));
          await page.slide(distance / 2);
          await page.pass(distance > 150 ? 30 : 250);
          await page.slide(distance / 2);
          await page.lift();
          await page.pass(1000);
        };

        for (const { taps, next } of bursts) {
          await run(taps);
          if (next === "little") await swipe(90);
          if (next === "send" && model.text !== "") {
            page.field.replace(0, page.field.text.length, "");
            model.send();
            await page.pass(500);
          }
          if (next !== "whole") continue;
          await swipe(200);
          expect(page.page()).toBe(1);
          await page.press(place("t"));
          await page.lift();
          await swipe(200);
          expect(page.page()).toBe(0);
          model.openPage();
        }
        await page.close();
        expect(page.field.text).toBe(model.text);
      },
    )
    .afterEach(() => void vi.useRealTimers());
});

const lateTap = fc.record({
  key: fc.constantFrom("a", "o", "t", "space", "backspace"),
  hold: fc.integer({ min: 20, max: 290 }),
  after: quick,
  /** For so long the script has no time, from the moment on when the finger comes down. */
  stall: fc.oneof(fc.constant(0), fc.integer({ min: 300, max: 470 })),
});

fuzz("a tap is a tap, however late it is heard of", { all: 10_000, share: 20 }, async () => {
  const openPage = await startKeyboard();
  return fc
    .asyncProperty(
      fc.array(lateTap, { minLength: 1, maxLength: 20 }),
      fc.boolean(),
      async (taps, feelsViewsFirst) => {
        const page = await openPage("ime:de-DE:qwertz", "x", { feelsViewsFirst });
        const keys = ["a", "o", "t", "space", "backspace"];
        const places = new Map(keys.map((key) => [key, page.key(key)]));
        let text = "x";
        let isCapital = false;
        for (const { key, hold, after, stall } of taps) {
          await page.press(places.get(key) as { x: number; y: number });
          if (stall > 0) page.stall(stall);
          await page.pass(hold);
          await page.lift();
          await page.pass(Math.max(after, stall + 20 - hold));
          if (key === "backspace") {
            isCapital ||= text.length === 1;
            text = text.slice(0, -1);
          } else if (key === "space") text += " ";
          else {
            text += isCapital ? key.toUpperCase() : key;
            isCapital = false;
          }
        }
        await page.pass(500);
        await page.close();
        expect(page.field.text).toBe(text);
      },
    )
    .afterEach(() => void vi.useRealTimers());
});

/** The letters of each page with words, and the keys they stand on. */
const COMPOSED: Record<string, Record<string, string>> = {
  "en-US:qwerty": { t: "t", h: "h", e: "e", a: "a", n: "n", o: "o" },
  "zh-CN:pinyin_full": { n: "n", i: "i", h: "h", a: "a", o: "o", z: "z" },
  "zh-CN:pinyin_9key": { 2: "ABC", 3: "DEF", 4: "GHI", 6: "MNO", 9: "WXYZ" },
};

const touch = fc.record({
  on: fc.oneof(
    { weight: 6, arbitrary: fc.constant("key") },
    fc.constantFrom("word", "panel", "again", "again", "column"),
  ),
  /** Among those that are there. */
  place: fc.nat(5),
  after: quick,
  hold: quick,
});

type Page = Awaited<ReturnType<Awaited<ReturnType<typeof startKeyboard>>>>;
type Engine = Parameters<Parameters<Page["type"]>[0]>[0];

fuzz(
  "two thumbs choose words and signs between the letters",
  { all: 10_000, share: 20 },
  async () => {
    const openPage = await startKeyboard();
    return fc
      .asyncProperty(
        fc.constantFrom(...Object.keys(COMPOSED)),
        fc.array(touch, { maxLength: 30, size: "max" }),
        fc.boolean(),
        async (id, touches, feelsViewsFirst) => {
          const open = () => openPage(`ime:${id}`, "x ", { composes: true, feelsViewsFirst });
          /** What the touches mean, in the order in which the fingers came down. */
          const meant: ((engine: Engine) => Promise<unknown>)[] = [];
          const page = await open();
          const letters = Object.entries(COMPOSED[id] ?? {});
          const column = id.endsWith("9key") && page.key("composerPanel");

          let last = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
          let lastFinger = 0;
          const offer = async (finger: number, point: typeof last, choose: () => void) => {
            last = point;
            lastFinger = finger;
            await page.press(point, finger, choose);
          };
          const chooseWord = async (finger: number, place: number, isInPanel: boolean) => {
            if (isInPanel && page.word(0)) {
              await page.press({ x: 380, y: 38 }, finger, page.openCandidates);
              await page.lift(finger);
            }
            const shown = page.word(place);
            if (!shown) return false;
            const { word, input } = shown;
            meant.push((engine) => engine.selectCandidate(word, input));
            // In the panel over a letter that nobody here presses on purpose.
            const point = isInPanel ? { x: 27, y: 90 } : { x: 40 + 60 * (place % 6), y: 38 };
            await offer(finger, { ...point, at: Date.now() }, () => {
              shown.choose();
              page.closeCandidates();
            });
            return true;
          };
          const press = async ({ on, place }: (typeof touches)[number], finger: number) => {
            if (on === "word" || on === "panel") return chooseWord(finger, place, on === "panel");
            if (on === "again") {
              const { y, at } = last;
              // Two thumbs never rest in one place.
              if (Date.now() - at > 350 || lifts[lastFinger] !== null) return false;
              // Where words were, others may have come; where the panel was, there are keys.
              if (y < 64) return chooseWord(finger, place, false);
              lastFinger = finger;
              await page.press({ ...last }, finger);
              return true;
            }
            if (on === "column") {
              if (!column || page.info().isCandidatePanelOpen) return false;
              const [syllable] = page.composed().composerSplits.split("|");
              const choose = (engine: Engine) =>
                syllable ? engine.confirmT9Syllable(syllable) : page.writeSign("，");
              meant.push(choose);
              await offer(finger, { ...column, at: 0 }, () => page.type(choose));
              return true;
            }
            if (page.info().isCandidatePanelOpen) return false;
            const [letter, label] = letters[place % letters.length] as [string, string];
            meant.push((engine) => engine.processChar(letter));
            await page.press(page.key(label), finger);
            return true;
          };

          const lifts: (number | null)[] = [null, null];
          const liftUntil = async (time: number) => {
            for (;;) {
              const due = lifts.map((at) => at ?? Number.POSITIVE_INFINITY);
              const at = Math.min(...due);
              if (at > time) return;
              const finger = due.indexOf(at);
              lifts[finger] = null;
              await page.pass(Math.max(0, at - Date.now()));
              await page.lift(finger);
            }
          };
          for (const [index, each] of touches.entries()) {
            const finger = index % 2;
            const at = Date.now() + each.after;
            await liftUntil(at);
            // The same thumb has to leave one place for the next.
            if (lifts[finger] !== null) await liftUntil(lifts[finger] ?? 0);
            await page.pass(Math.max(0, at - Date.now()));
            if (await press(each, finger)) lifts[finger] = Date.now() + each.hold;
          }
          await liftUntil(Number.MAX_SAFE_INTEGER);
          await page.pass(500);
          await page.close();

          const slow = await open();
          for (const effect of meant) {
            slow.type(effect);
            await slow.pass(50);
          }
          await slow.close();
          expect(page.field.text).toBe(slow.field.text);
        },
      )
      .afterEach(() => void vi.useRealTimers());
  },
);

/** Each with what it types when the finger stays, and leaves to the left, up, right and down. */
const KANA = ["かきくけこ", "さしすせそ", "たちつてと", "なにぬねの", "はひふへほ", "わをんー"];
const FLICKS = [
  [0, 0],
  [-30, 0],
  [0, -30],
  [30, 0],
  [0, 30],
] as const;
const CROSS_AFTER = 300;
const NEXT_TAP_WITHIN = 500;

const thumbTap = fc.record({
  key: fc.oneof({ weight: 8, arbitrary: fc.constantFrom(...KANA) }, fc.constantFrom("小", "⌫")),
  flick: fc.oneof({ weight: 2, arbitrary: fc.constant(0) }, fc.nat(4)),
  after: fc.oneof({ weight: 6, arbitrary: quick }, fc.constantFrom(350, 700)),
  flickAfter: fc.integer({ min: 5, max: 100 }),
  hold: fc.oneof({ weight: 6, arbitrary: fc.integer({ min: 110, max: 220 }) }, fc.constant(350)),
});
type ThumbTap = typeof thumbTap extends fc.Arbitrary<infer Value> ? Value : never;

/** What a person means who writes Japanese with two thumbs. */
class KanaModel {
  #written = "";
  #composed = "";
  #last: { key: string; index: number; at: number } | null = null;

  get text(): string {
    return this.#written + this.#composed;
  }

  type(key: string, flick: number | null, pressedAt: number): void {
    const last = this.#last;
    this.#last = null;
    if (key === "小") this.#changeForm();
    else if (key === "⌫") this.#delete();
    else if (flick !== null) this.#composed += key.charAt(flick) || key.charAt(0);
    else {
      const isNext = last?.key === key && pressedAt - last.at <= NEXT_TAP_WITHIN;
      const index = isNext ? (last.index + 1) % key.length : 0;
      if (isNext) this.#composed = this.#composed.slice(0, -1);
      this.#composed += key.charAt(index);
      this.#last = { key, index, at: Date.now() };
    }
  }

  #changeForm(): void {
    if (this.#composed === "") this.#written += "^_^";
    else this.#composed = this.#composed.slice(0, -1) + nextForm(this.#composed.slice(-1));
  }

  #delete(): void {
    if (this.#composed === "") this.#written = this.#written.slice(0, -1);
    else this.#composed = this.#composed.slice(0, -1);
  }
}

fuzz("two thumbs flick Japanese on a slow engine", { all: 10_000, share: 20 }, async () => {
  const phone = new FaultyPhone({ reportDelay: 60 });
  const openPage = await startKeyboard(phone);
  const taps = fc.array(thumbTap, { maxLength: 40, size: "max" });
  /** Between them the person sends what they have written, and the app says nothing of it. */
  const texts = fc.array(taps, { minLength: 1, maxLength: 3 });
  const delays = fc.array(fc.constantFrom(0, 0, 0, 0, 0, 80, 200), { minLength: 1 });
  return fc
    .asyncProperty(texts, delays, async (texts, delays) => {
      const page = await openPage("ime:ja-JP:kana_12key_flick", "", { composes: true });
      let answers = 0;
      phone.trouble = (step) =>
        step.startsWith("RimeEngineModule.") ? { delay: delays[answers++ % delays.length] } : {};
      const place = ({ key }: ThumbTap) =>
        page.key({ 小: "^_^", "⌫": "backspace" }[key] ?? key.charAt(0));

      const written: string[] = [];
      const meant: string[] = [];
      const write = async (taps: ThumbTap[]) => {
        const model = new KanaModel();
        let held: { tap: ThumbTap; finger: number; at: number; flick: number | null } | null = null;
        const type = (isLifted: boolean) => {
          if (!held) return;
          const { tap, at, flick } = held;
          // A cross that has opened is chosen from by lifting.
          const isCrossed = isLifted && Date.now() - at >= CROSS_AFTER;
          model.type(tap.key, flick ?? (isCrossed ? 0 : null), at);
          held = null;
        };
        const begin = Date.now();
        let time = 0;
        const pressTimes = taps.map((tap) => {
          time += tap.after;
          return time;
        });
        const events = taps.flatMap((tap, place) => {
          const at = pressTimes[place] ?? 0;
          const finger = place % 2;
          // The same thumb has to leave one key for the next.
          const next = (pressTimes[place + 2] ?? Number.POSITIVE_INFINITY) - 5;
          const flickAt = at + tap.flickAfter;
          return [
            { at, kind: "press", tap, finger },
            ...(tap.flick > 0 && flickAt < next
              ? [{ at: flickAt, kind: "flick", tap, finger }]
              : []),
            { at: Math.min(at + tap.hold, next), kind: "lift", tap, finger },
          ];
        });
        for (const { at, kind, tap, finger } of events.sort((one, other) => one.at - other.at)) {
          await page.pass(Math.max(0, begin + at - Date.now()));
          if (kind === "press") {
            type(false);
            held = { tap, finger, at: Date.now(), flick: null };
            await page.press(place(tap), finger);
          } else if (kind === "flick") {
            if (held?.finger === finger && KANA.includes(tap.key)) held.flick = tap.flick;
            const [x, y] = FLICKS[tap.flick] ?? [0, 0];
            await page.slide(x, y, finger);
          } else {
            if (held?.finger === finger) type(true);
            await page.lift(finger);
          }
        }
        await page.pass(10_000);
        written.push(page.field.text);
        meant.push(model.text);
      };
      for (const taps of texts) {
        page.field.replace(0, page.field.text.length, "");
        await page.pass(300);
        // Nobody begins with the key for another form of what they have written.
        const first = taps.findIndex(({ key }) => KANA.includes(key));
        await write(first < 0 ? [] : taps.slice(first));
      }
      await page.close();
      expect(written).toEqual(meant);
    })
    .afterEach(() => void vi.useRealTimers());
});
