import fc from "fast-check";
import { afterEach, expect, vi } from "vitest";
import { FakeTextField } from "../../../phone/testing/FakeTextField";
import { FaultyPhone } from "../../../phone/testing/FaultyPhone";
import { fuzz } from "../../../phone/testing/fuzz";
import { signInPhone } from "../../../phone/testing/openSignedInPhone";
import { advanceTime, openTypingPage } from "./testing/openTypingPage";

afterEach(() => vi.useRealTimers());

/** Text field types, as reported in `keyboardType`. */
const PASSWORD = 7;
const EMAIL_ADDRESS = 4;
const WEB_ADDRESS = 6;

const ORDINARY_LETTERS = "aeinostlmu";
/**
 * Letters that the test types only into password and address fields. The server must never receive
 * them.
 */
const PRIVATE_LETTERS = "bcdfgkvwxz";

/** Ways in which the host app reports that the type of the focused field has changed. */
const FIELD_TYPE_CHANGES: Record<string, (phone: FaultyPhone) => void> = {
  "without a report": () => {},
  "together with its text": ({ hostField }) => {
    const textField = hostField.textField as FakeTextField;
    hostField.onHostTextWillChange();
    textField.replace(textField.text.length, textField.text.length, " ");
    hostField.onHostTextDidChange();
  },
  "with a new focus event": ({ keyboard }) => keyboard.show(),
};

interface Step {
  action: "type" | "open" | "change" | "wait" | "failReads" | "allowReads";
  letterIndexes: number[];
  /** `keyboardType` of the new field, for the action "open". */
  keyboardType: number;
  becomesPassword: boolean;
  fieldTypeChange: string;
}

const stepArbitrary = fc.record<Step>({
  action: fc.constantFrom(
    "type",
    "type",
    "type",
    "open",
    "change",
    "wait",
    "failReads",
    "allowReads",
  ),
  letterIndexes: fc.array(fc.nat(9), { minLength: 1, maxLength: 6 }),
  keyboardType: fc.constantFrom(0, 0, EMAIL_ADDRESS, WEB_ADDRESS, PASSWORD),
  becomesPassword: fc.boolean(),
  fieldTypeChange: fc.constantFrom(...Object.keys(FIELD_TYPE_CHANGES)),
});

fuzz(
  "never sends text from password or address fields to the server, even if the field's type changes",
  { fullRuns: 2000, quickRuns: 20 },
  async () => {
    const { phone, server } = await signInPhone(new FaultyPhone());
    const page = await openTypingPage("en-US:qwerty", phone);
    vi.useFakeTimers({ toFake: ["Date", "performance", "setTimeout", "clearTimeout"] });
    const wait = async (durationMs: number) => {
      for (let elapsedMs = 0; elapsedMs < durationMs; elapsedMs += 20) await advanceTime(20);
      await phone.waitForAllResponses();
    };
    /** Types the keys one after another. Each key is typed 60 ms after its touch has begun. */
    const typeKeys = async (keys: string) => {
      for (const key of keys) {
        phone.emit("keyboard", "onNativeTouchStart", { touches: [{ id: 0, x: 0, y: 0 }] });
        await wait(60);
        const typing = page.typeKeys(key);
        await wait(60);
        await typing;
      }
    };
    const readStoredInputs = async () => {
      const key = "keyboardSuggestInfo";
      const storedValues = await phone.backendModules.call("StorageModule", "get", [
        "shared",
        [key],
      ]);
      const { caches } = (storedValues as Record<string, { caches: { key: string }[] }>)[key] ?? {};
      return caches?.map((cacheEntry) => cacheEntry.key);
    };
    return fc.asyncProperty(
      fc.constantFrom("en-US:qwerty", "zh-CN:pinyin_full"),
      fc.constantFrom(0, 60, 1000),
      fc.array(stepArbitrary, { maxLength: 20, size: "max" }),
      async (id, reportDelay, steps) => {
        server.control.resetToDefaults();
        phone.settings.update({ reportDelay });
        await page.engine.deactivate();
        const opening = page.switchPage(id);
        await wait(20);
        await opening;
        let field = new FakeTextField();
        let expectedText = "";
        /**
         * Whether the current field has ever been a password field. Stays true when the user makes
         * the password visible, although that changes the field's type.
         */
        let isPassword = false;
        const focusNewField = async (keyboardType: number) => {
          field = new FakeTextField(undefined, keyboardType);
          expectedText = "";
          isPassword = keyboardType === PASSWORD;
          phone.focusField(field);
          await wait(20);
        };
        await focusNewField(0);
        for (const { action, ...step } of steps) {
          if (action === "failReads" || action === "allowReads") {
            const shouldFail = action === "failReads";
            phone.getFault = (callName) => ({
              shouldFail: shouldFail && callName.endsWith("getInputContext"),
            });
          } else if (action === "type") {
            isPassword ||= field.keyboardType === PASSWORD;
            const allowedLetters =
              field.keyboardType === 0 && !isPassword ? ORDINARY_LETTERS : PRIVATE_LETTERS;
            const newText = step.letterIndexes
              .map((letterIndex) => allowedLetters.charAt(letterIndex))
              .join("");
            expectedText += newText;
            await typeKeys(newText);
          } else if (action === "open") await focusNewField(step.keyboardType);
          else if (action === "wait") await wait(400);
          else if (field.keyboardType === 0 || field.keyboardType === PASSWORD) {
            field.keyboardType = step.becomesPassword ? PASSWORD : 0;
            FIELD_TYPE_CHANGES[step.fieldTypeChange]?.(phone);
            await wait(20);
          }
          // Check the text only if reports aren't delayed. Otherwise, the keyboard may not know yet
          // that a change by the host app has ended the composition.
          if (reportDelay === 0) expect(field.text.replaceAll(" ", "")).toBe(expectedText);
        }
        phone.getFault = () => ({});
        await typeKeys("a");
        await wait(1000);
        if (isPassword || field.keyboardType === PASSWORD)
          expect(await readStoredInputs()).toEqual([]);
        const inputs = server.control
          .getLog()
          .filter(({ path }) => path === "/keyboard/suggest")
          .map(({ body }) => (body as { input: string }).input);
        expect(inputs.join(" ")).not.toMatch(new RegExp(`[${PRIVATE_LETTERS}]`));
      },
    );
  },
);
