import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { KOREAN } from "../../../phone/process/composing/schemas/korean";
import type { FakeTextField } from "../../../phone/testing/FakeTextField";
import { type Fault, FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { fuzz } from "../../../phone/testing/fuzz";
import { openTypingPage, pass } from "./testing/openTypingPage";

afterEach(() => vi.useRealTimers());

/** A quick thumb, from key to key. */
const KEY_INTERVAL = 12;
const LONGEST_ANSWER = 300;
/** Every answer late, and more of them than keys. */
const LONGEST_RUN = 60_000;
const PINYIN = "nihaomazhongguoshide";

/** What people press on each of the composed keyboards. */
const KEYS: Record<string, string> = {
  "en-US:qwerty": "etaoinshrdluTHE",
  "zh-CN:pinyin_full": PINYIN,
  "zh-CN:pinyin_9key": "23456789",
  "zh-TW:pinyin_full": PINYIN,
  "ja-JP:kana_12key_flick": "あいかきさしたとなにのはもりるん",
  "ko-KR:dubeolsik": "qwertasdfgzxcvyuiophjklbnm",
};

const keyboard = fc.constantFrom(...Object.keys(KEYS));

/** For the engine's answers, one after the other and again from the beginning. */
const troubles = (...more: Fault[]) =>
  fc.array(
    fc.oneof(
      { weight: 8, arbitrary: fc.constant<Fault>({}) },
      { weight: 2, arbitrary: fc.constantFrom<Fault>({ delay: 80 }, ...more) },
    ),
    { minLength: 1, maxLength: 20 },
  );

/** A finger on a word, or on a syllable of the nine keys, that stands there at that moment. */
interface Tap {
  word: number;
}

/** What it came down on, and the letters for which that was shown. */
interface Tapped {
  text: string;
  letters: string;
  isSyllable: boolean;
}

/** An app takes its text and says nothing of it; a key begins the next one. */
interface Send {
  sends: number;
}

type Step =
  { key: number } | Tap | Send | "␣" | "⌫" | "⏎" | "turn" | "field" | "kill" | "killAtOnce";

const aKey = fc.record({ key: fc.nat(100) });
const aTap = fc.record({ word: fc.nat(20) });
const aSend = fc.record({ sends: fc.nat(100) });

const steps = (touch: fc.Arbitrary<Step>, ...others: Step[]) =>
  fc.array(
    fc.oneof(
      { weight: 30, arbitrary: touch },
      { weight: others.length + 1, arbitrary: fc.constantFrom<Step>("turn", ...others) },
    ),
    { maxLength: 40, size: "max" },
  );

/** One keyboard after the other on one phone, whose engine is in trouble. */
async function startPhone() {
  const phone = new FaultyPhone({ reportDelay: 100 });
  let page = await openTypingPage("en-US:qwerty", phone);
  vi.useFakeTimers({ toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
  let left = 0;
  let sentAt = Number.NEGATIVE_INFINITY;
  const beside = (work: Promise<unknown>) => {
    const own = page;
    const end = () => {
      if (own === page) left--;
    };
    left++;
    work.then(end, end);
  };
  const finish = async () => {
    const latest = Date.now() + LONGEST_RUN;
    do {
      if (Date.now() > latest) throw new Error("A key never ends.");
      await pass(20);
    } while (left > 0);
  };
  /** What the host tells may have the engine answer once more. */
  const rest = async () => {
    await finish();
    for (let time = 0; time < 2 * LONGEST_ANSWER; time += 20) await pass(20);
  };
  const hasJustSent = () => performance.now() - sentAt < 2 * LONGEST_ANSWER;
  return {
    set trouble(list: Fault[]) {
      let answers = 0;
      phone.trouble = (step) =>
        (step.startsWith("RimeEngineModule.") && list[answers++ % list.length]) || {};
    },
    set onStep(hear: () => void) {
      phone.onStep = hear;
    },
    finish,
    rest,
    async open(id: string): Promise<FakeTextField> {
      const field = await page.openField();
      beside(page.show(id));
      await finish();
      return field;
    },
    async openField(): Promise<FakeTextField> {
      // Nobody leaves a text that they have just begun.
      if (hasJustSent()) await rest();
      return page.openField();
    },
    /** Once all of it is written: what is still on its way would stand in the next text. */
    async send(key: string): Promise<string> {
      await rest();
      const field = phone.field.target as FakeTextField;
      const { text } = field;
      field.text = "";
      field.select(0, 0);
      await pass(200);
      phone.emit("keyboard", "onNativeTouchStart", { touches: [{ id: 0, x: 0, y: 0 }] });
      // Heard in a later task.
      await pass(0);
      await pass(60);
      beside(page.type(key));
      await pass(60);
      sentAt = performance.now();
      return text;
    },
    type: (keys: string) => beside(page.type(keys)),
    tap({ word }: Tap): Tapped | undefined {
      // On a busy phone there may still stand words for what was sent: nobody wants those.
      if (hasJustSent()) return undefined;
      const { candidates, composerSplits, input: letters } = page.state();
      const syllables = composerSplits.split("|").filter(Boolean);
      const shown = word % 2 ? syllables[word % syllables.length] : undefined;
      const candidate = shown ? undefined : candidates[word % candidates.length];
      if (shown) beside(page.choose(shown));
      if (candidate) beside(page.choose(candidate, letters));
      const text = shown ?? candidate?.text;
      return text === undefined ? undefined : { text, letters, isSyllable: Boolean(shown) };
    },
    /** The same by keys alone, for somebody who sees what has become of it meanwhile. */
    tapLater({ text, letters, isSyllable }: Tapped): void {
      const { input, composerSplits } = page.state();
      const isThere = [...page.words(), ...composerSplits.split("|")].includes(text);
      const later = input.startsWith(letters) ? input.slice(letters.length) : "";
      if (isThere) beside(page.type(`[${text}]`));
      // Of other letters it is none.
      else if (isSyllable) return;
      else if (later) beside(page.type(`${"⌫".repeat(later.length)}[${text}]${later}`));
      else if (input && input !== letters && letters.startsWith(input)) {
        beside(page.choose({ text, comment: "" }, letters));
      }
    },
    /** To a page that composes nothing, and back. */
    turn(id: string, letter: string): void {
      beside(page.engine.leave());
      beside(page.show("de-DE:qwertz"));
      beside(page.type(letter));
      beside(page.engine.leave());
      beside(page.show(id));
    },
    async kill(id: string, field: FakeTextField): Promise<void> {
      // The clock stands still while the script loads.
      const { trouble } = phone;
      phone.trouble = () => ({});
      left = 0;
      page = await openTypingPage(id, phone, field);
      phone.trouble = trouble;
    },
  };
}

fuzz(
  "the text is the one that a quick engine gives, but for letters whose field has gone",
  { all: 10_000, share: 30 },
  async () => {
    const phone = await startPhone();
    return fc.asyncProperty(
      keyboard,
      steps(
        fc.oneof({ weight: 10, arbitrary: aKey }, { weight: 2, arbitrary: aTap }, aSend),
        ...(["␣", "␣", "⌫", "⌫", "⏎", "field"] as const),
      ),
      troubles({ delay: LONGEST_ANSWER }),
      async (id, steps, troubles) => {
        const tapped = new Map<Step, Tapped | undefined>();
        const tap = (step: Tap) => {
          const known = tapped.get(step);
          if (known) phone.tapLater(known);
          else if (!tapped.has(step)) tapped.set(step, phone.tap(step));
        };
        /** Each field's text after each key; what counts of a field that is left is any of them. */
        const write = async (interval: number, sent: string[]) => {
          const fields = [{ field: await phone.open(id), texts: [""] }];
          // Of a word, too, that is taken out letter by letter: nine keys show other ones for fewer.
          phone.onStep = () => {
            const { field, texts } = fields.at(-1) as (typeof fields)[number];
            texts.push(field.text);
          };
          for (const step of steps) {
            if (typeof step === "object" && "sends" in step) {
              sent.push(await phone.send(keyOf(id, { key: step.sends })));
            } else if (step === "field")
              fields.push({ field: await phone.openField(), texts: [""] });
            else if (step === "turn") phone.turn(id, "ß");
            else if (typeof step === "string") phone.type(step);
            else if ("word" in step) tap(step);
            else phone.type(keyOf(id, step));
            if (interval > 0) await pass(interval);
            else await phone.finish();
          }
          await phone.rest();
          return fields;
        };
        phone.trouble = troubles;
        const sent = { slow: [] as string[], quick: [] as string[] };
        const slow = await write(KEY_INTERVAL, sent.slow);
        phone.trouble = [{}];
        const quick = await write(0, sent.quick);
        expect(sent.slow).toEqual(sent.quick);
        const last = quick.length - 1;
        expect(slow[last]?.field.text).toBe(quick[last]?.field.text);
        for (const [place, { texts }] of quick.entries()) {
          const { text = "" } = slow[place]?.field ?? {};
          expect(texts.filter((each) => each.startsWith(text))).not.toEqual([]);
        }
      },
    );
  },
);

const keyOf = (id: string, { key }: { key: number }): string => {
  const keys = KEYS[id] ?? "";
  return keys.charAt(key % keys.length);
};

const KOREAN_KEYS = new Map(KOREAN.rows?.().map(([shown, keys]) => [shown, keys]));
const DIGITS = "22233344455566677778889999";

/** The keys that a text was typed with, as long as no word was chosen. */
function toKeys(id: string, text: string): string {
  const typed = text.replaceAll(" ", "");
  if (id.startsWith("ko")) return [...typed].map((each) => KOREAN_KEYS.get(each) ?? each).join("");
  if (!id.endsWith("9key")) return typed;
  return typed.replace(/[a-z]/g, (letter) => DIGITS.charAt(letter.charCodeAt(0) - 97));
}

/** All of these keys, or as many as there was time for. */
const beginningOf = (keys: string): string =>
  [...keys].reduceRight((rest, key) => `(?:${key}${rest})?`, "");

fuzz(
  "no letter is missing or doubled after the engine has failed or the keyboard's process has ended",
  { all: 10_000, share: 30 },
  async () => {
    const phone = await startPhone();
    return fc.asyncProperty(
      keyboard,
      steps(aKey, "field", "kill", "killAtOnce"),
      troubles({ fails: true }, { isLost: true }),
      async (id, steps, troubles) => {
        phone.trouble = [{}];
        let field = await phone.open(id);
        const fields = [{ field, typed: "", keys: "" }];
        phone.trouble = troubles;
        const latest = () => fields.at(-1) as (typeof fields)[number];
        const cut = () => {
          latest().typed += beginningOf(latest().keys);
          latest().keys = "";
        };
        for (const step of steps) {
          if (step === "field") {
            cut();
            field = await phone.openField();
            fields.push({ field, typed: "", keys: "" });
          } else if (step === "kill" || step === "killAtOnce") {
            if (step === "kill") await phone.finish();
            else cut();
            await phone.kill(id, field);
          } else if (step === "turn") {
            phone.turn(id, "ß");
            latest().keys += "ß";
          } else if (typeof step !== "string" && "key" in step) {
            const key = keyOf(id, step);
            phone.type(key);
            latest().keys += key;
          }
          await pass(KEY_INTERVAL);
        }
        await phone.finish();
        for (const { field, typed, keys } of fields) {
          expect(toKeys(id, field.text)).toMatch(new RegExp(`^${typed}${keys}$`));
        }
      },
    );
  },
);
