import fc from "fast-check";
import { expect } from "vitest";
import { fuzz } from "../../testing/fuzz";
import { RimeEngineModule } from "../modules/RimeEngineModule";

/** Keys that users press with each schema. Some of them end the composition. */
const KEYS_BY_SCHEMA = {
  en_US_qwerty: [..."abcdefghijklmnopqrstuvwxyzTIS'."],
  ja_JP_kana_12key_flick: [
    ..."あいうかがきくこさしたってとなにのはほまみもやゆよらりるれわをんー。",
  ],
  ko_KR_dubeolsik: [..."abcdefghijklmnopqrstuvwxyzQWERTOP."],
  zh_CN_pinyin_9key: [..."123456789234567892345678923456789nmz，"],
  zh_CN_pinyin_full: [..."nihaomazhongguoshipinyinxbcdeflrtuvw，"],
  zh_TW_pinyin_full: [..."nihaomazhongguoshipinyinxbcdeflrtuvw，"],
};

const INPUT_TEXTS = ["", "a", "nihao", "64426", "dkssud", "私ほ", "にほんご", "你hao"];

const createStepArbitrary = (keys: string[]) =>
  fc.oneof(
    { weight: 20, arbitrary: fc.record({ key: fc.constantFrom(...keys) }) },
    { weight: 5, arbitrary: fc.constant({ backspace: true }) },
    { weight: 2, arbitrary: fc.record({ candidate: fc.nat(20) }) },
    { weight: 2, arbitrary: fc.record({ syllable: fc.nat(8) }) },
    { weight: 1, arbitrary: fc.record({ input: fc.constantFrom(...INPUT_TEXTS) }) },
    { weight: 1, arbitrary: fc.constant({ nextForm: true }) },
  );
type Step =
  ReturnType<typeof createStepArbitrary> extends fc.Arbitrary<infer Value> ? Value : never;

const MAX_STEPS = 200;

for (const [schema, keys] of Object.entries(KEYS_BY_SCHEMA)) {
  fuzz(
    `preedit, input and committed text always match the typed keys (input schema ${schema})`,
    { fullRuns: 100, quickRuns: 5 },
    async () => {
      const engine = new RimeEngineModule();
      await engine.initialize();
      const applyStep = (session: string, step: Step) => {
        if ("key" in step) return engine.processChar(session, step.key);
        if ("candidate" in step) return engine.selectCandidate(session, step.candidate);
        if ("syllable" in step) return engine.confirmT9Syllable(session, step.syllable);
        if ("input" in step) return engine.setInput(session, step.input);
        if ("nextForm" in step) return engine.processKeyCode(session, 0xffd5, 0);
        return engine.processBackspace(session);
      };
      const steps = fc.array(createStepArbitrary(keys), { maxLength: MAX_STEPS, size: "max" });
      return fc.asyncProperty(steps, async (steps) => {
        const { data: session = "" } = await engine.createSession();
        await engine.setSchema(session, schema);
        let previousInput = "";
        let currentPreedit = "";
        for (const step of steps) {
          const { data } = await applyStep(session, step);
          if (!data) throw new Error("The engine returned no result.");
          const { preedit, selectionStart, selectionEnd } = data.composition;
          expect(data.isComposing).toBe(preedit !== "");
          if (data.isComposing) {
            expect(data).toMatchObject({ commit: "", consumed: true });
            const pendingText = preedit.slice(selectionStart, selectionEnd).replace(/\s/g, "");
            // The keyboard requests server suggestions for the end of the input. That part is as
            // long as the pending text.
            expect(data.input.length).toBeGreaterThanOrEqual(pendingText.length);
            if (schema !== "ko_KR_dubeolsik" && selectionStart === 0) {
              expect(data.input).toHaveLength(pendingText.length);
            }
          }
          if ("key" in step && data.isComposing) {
            expect(data.input).toBe(previousInput + step.key.replace("1", ""));
          }
          previousInput = data.input;
          currentPreedit = preedit.replace(/\s/g, "");
        }
        const { data: result } = await engine.processReturn(session);
        expect(result).toMatchObject({ commit: currentPreedit, isComposing: false, input: "" });
        await engine.destroySession(session);
      });
    },
  );
}
