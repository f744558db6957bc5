import { setTimeout } from "node:timers/promises";
import { launchPhone } from "../e2e/PhoneInBrowser";
import { convertKana } from "../phone/process/composing/libkkc";
import * as librime from "../phone/process/composing/librime";
import { kanaToKeys } from "../phone/process/composing/schemas/kana";
import { RimeEngineModule } from "../phone/process/modules/RimeEngineModule";
import { getRepetitionCount, printComparison } from "./report";

const SAMPLE_INPUTS = {
  en_US_qwerty: "internationalisations",
  ja_JP_kana_12key_flick: "あしたのかいぎはさんじからはじまります",
  ko_KR_dubeolsik: "dkssudgktpdyrkatkgkqslek",
  zh_CN_pinyin_9key: "9666494264524445",
  zh_CN_pinyin_full: "womenmingtianzaoshangkaihui",
};
const ROUNDS = getRepetitionCount(40);
const CANDIDATE_COUNT = 16;

const KEY_COUNT = 20;
/**
 * How long each key is held down: long enough for the keyboard to render the pressed key, as with a
 * real finger.
 */
const KEY_PRESS_MS = 30;

export default async function benchmarkComposing(): Promise<void> {
  await compareWithLibrime();
  await compareComposedWithPlainLetters();
}

/**
 * Compares how long the simulator's native module and the composition engine alone take to process
 * a key and to return the candidates.
 */
async function compareWithLibrime(): Promise<void> {
  const engine = new RimeEngineModule();
  await engine.initialize();
  const { data: session = "" } = await engine.createSession();
  const librimeSession = librime.createSession();
  for (const [schema, sentence] of Object.entries(SAMPLE_INPUTS)) {
    await engine.setSchema(session, schema);
    librime.selectSchema(librimeSession, schema);
    const times = { baseline: [] as number[], module: [] as number[] };
    const lastKeys = { baseline: [] as number[], module: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      let kana = "";
      for (const character of sentence) {
        const key = schema.startsWith("ja") ? kanaToKeys(character) : character;
        const start = performance.now();
        librime.processKey(librimeSession, key.charCodeAt(0), 0);
        librime.readContext(librimeSession);
        librime.readCandidates(librimeSession, 0, CANDIDATE_COUNT);
        kana += character;
        if (schema.startsWith("ja")) convertKana(kana.slice(-14), 5);
        const moduleStart = performance.now();
        await engine.processChar(session, character);
        times.baseline.push(moduleStart - start);
        times.module.push(performance.now() - moduleStart);
      }
      lastKeys.baseline.push(times.baseline.at(-1) ?? 0);
      lastKeys.module.push(times.module.at(-1) ?? 0);
      librime.clearComposition(librimeSession);
      await engine.processEscape(session);
    }
    printComparison(
      [`${schema}: engine only`, times.baseline],
      ["the same in the simulator's module", times.module],
    );
    printComparison(
      ["last key of the sentence: engine only", lastKeys.baseline],
      ["the same in the simulator's module", lastKeys.module],
    );
  }
}

/**
 * Measures how long a typed letter takes to appear in the Notes app after touch-up, with and
 * without a composition engine.
 */
async function compareComposedWithPlainLetters(): Promise<void> {
  const phone = await launchPhone();
  const times: Record<string, number[]> = { "de-DE:qwertz": [], "zh-CN:pinyin_full": [] };
  for (let round = 0; round < 6; round++) {
    for (const [id, letterTimes] of Object.entries(times)) {
      await phone.openInputMethods(id);
      await phone.page.evaluate(() => {
        const latencies: number[] = [];
        Object.assign(window, { latencies });
        let releaseTime = 0;
        const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
        frame?.contentWindow?.addEventListener(
          "pointerup",
          () => {
            releaseTime = performance.now();
          },
          true,
        );
        document.querySelector(".notes textarea")?.addEventListener("input", () => {
          if (releaseTime) latencies.push(performance.now() - releaseTime);
          releaseTime = 0;
        });
      });
      // Turn off Shift, because the German keyboard opens with it on.
      if (id.startsWith("de")) await phone.tap(await phone.getKeyCenter("Shift"));
      const keys = [await phone.getKeyCenter("n"), await phone.getKeyCenter("i")];
      for (let count = 0; count < KEY_COUNT; count++) {
        await phone.touchDown(keys[count % 2] ?? { x: 0, y: 0 });
        await setTimeout(KEY_PRESS_MS);
        await phone.touchUp();
      }
      letterTimes.push(
        ...(await phone.page.evaluate(
          () => (window as unknown as { latencies: number[] }).latencies,
        )),
      );
    }
  }
  const [plain = [], composed = []] = Object.values(times);
  printComparison(
    ["German letter, without an engine", plain],
    ["Chinese letter, with an engine", composed],
  );
  await phone.close();
}
