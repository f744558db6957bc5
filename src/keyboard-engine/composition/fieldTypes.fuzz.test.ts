import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { fuzz } from "../../../phone/testing/fuzz";
import { signIn } from "../../../phone/testing/signedInPhone";
import { openTypingPage, pass } from "./testing/openTypingPage";

afterEach(() => vi.useRealTimers());

/** `keyboardType` of a field. */
const PASSWORD = 7;
const EMAIL_ADDRESS = 4;
const WEB_ADDRESS = 6;

const LETTERS = "aeinostlmu";
/** Typed into passwords and addresses: the server is asked about none of them. */
const PRIVATE_LETTERS = "bcdfgkvwxz";

/** How the app tells that the field is another one now, while it keeps the focus. */
const CHANGES: Record<string, (phone: FaultyPhone) => void> = {
  "in silence": () => {},
  "with its text": ({ field }) => {
    const text = field.target as FakeTextField;
    field.hostWillChange();
    text.replace(text.text.length, text.text.length, " ");
    field.hostDidChange();
  },
  "as a new one": ({ keyboard }) => keyboard.show(),
};

interface Step {
  does: "type" | "open" | "change" | "wait" | "failReads" | "allowReads";
  letters: number[];
  /** Of the field that opens. */
  type: number;
  becomesPassword: boolean;
  change: string;
}

const step = fc.record<Step>({
  does: fc.constantFrom(
    "type",
    "type",
    "type",
    "open",
    "change",
    "wait",
    "failReads",
    "allowReads",
  ),
  letters: fc.array(fc.nat(9), { minLength: 1, maxLength: 6 }),
  type: fc.constantFrom(0, 0, EMAIL_ADDRESS, WEB_ADDRESS, PASSWORD),
  becomesPassword: fc.boolean(),
  change: fc.constantFrom(...Object.keys(CHANGES)),
});

fuzz(
  "no letter of a password or an address reaches the server, whatever the app does to its fields",
  { all: 2000, share: 20 },
  async () => {
    const { phone, server } = await signIn(new FaultyPhone());
    const page = await openTypingPage("en-US:qwerty", phone);
    vi.useFakeTimers({ toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
    const wait = async (milliseconds: number) => {
      for (let time = 0; time < milliseconds; time += 20) await pass(20);
      await phone.allResponded();
    };
    /** One key after the other, under a finger that rests on it. */
    const type = async (keys: string) => {
      for (const key of keys) {
        phone.emit("keyboard", "onNativeTouchStart", { touches: [{ id: 0, x: 0, y: 0 }] });
        await wait(60);
        const typed = page.type(key);
        await wait(60);
        await typed;
      }
    };
    const storedInputs = async () => {
      const key = "keyboardSuggestInfo";
      const stored = await phone.own.call("StorageModule", "get", ["shared", [key]]);
      const { caches } = (stored as Record<string, { caches: { key: string }[] }>)[key] ?? {};
      return caches?.map((each) => each.key);
    };
    return fc.asyncProperty(
      fc.constantFrom("en-US:qwerty", "zh-CN:pinyin_full"),
      fc.constantFrom(0, 60, 1000),
      fc.array(step, { maxLength: 20, size: "max" }),
      async (id, reportDelay, steps) => {
        server.control.reset();
        phone.settings.change({ reportDelay });
        await page.engine.leave();
        const shown = page.show(id);
        await wait(20);
        await shown;
        let field = new FakeTextField();
        let letters = "";
        /** Stays true when the user makes the password visible. */
        let isPassword = false;
        const open = async (keyboardType: number) => {
          field = new FakeTextField(undefined, keyboardType);
          letters = "";
          isPassword = keyboardType === PASSWORD;
          phone.focusField(field);
          await wait(20);
        };
        await open(0);
        for (const { does, ...step } of steps) {
          if (does === "failReads" || does === "allowReads") {
            const fails = does === "failReads";
            phone.trouble = (step) => ({ fails: fails && step.endsWith("getInputContext") });
          } else if (does === "type") {
            isPassword ||= field.keyboardType === PASSWORD;
            const own = field.keyboardType === 0 && !isPassword ? LETTERS : PRIVATE_LETTERS;
            const typed = step.letters.map((letter) => own.charAt(letter)).join("");
            letters += typed;
            await type(typed);
          } else if (does === "open") await open(step.type);
          else if (does === "wait") await wait(400);
          else if (field.keyboardType === 0 || field.keyboardType === PASSWORD) {
            field.keyboardType = step.becomesPassword ? PASSWORD : 0;
            CHANGES[step.change]?.(phone);
            await wait(20);
          }
          // A slow host has not told yet that its change has ended the composition.
          if (reportDelay === 0) expect(field.text.replaceAll(" ", "")).toBe(letters);
        }
        phone.trouble = () => ({});
        await type("a");
        await wait(1000);
        if (isPassword || field.keyboardType === PASSWORD) expect(await storedInputs()).toEqual([]);
        const inputs = server.control
          .log()
          .filter(({ path }) => path === "/keyboard/suggest")
          .map(({ body }) => (body as { input: string }).input);
        expect(inputs.join(" ")).not.toMatch(new RegExp(`[${PRIVATE_LETTERS}]`));
      },
    );
  },
);
