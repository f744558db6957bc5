import { setTimeout } from "node:timers/promises";
import { launchPhone } from "../e2e/PhoneInBrowser";
import { convertKana } from "../phone/process/composing/libkkc";
import * as librime from "../phone/process/composing/librime";
import { kanaToKeys } from "../phone/process/composing/schemas/kana";
import { RimeEngineModule } from "../phone/process/modules/RimeEngineModule";
import { getRoundCount, printComparison } from "./report";

const SENTENCES = {
  en_US_qwerty: "internationalisations",
  ja_JP_kana_12key_flick: "あしたのかいぎはさんじからはじまります",
  ko_KR_dubeolsik: "dkssudgktpdyrkatkgkqslek",
  zh_CN_pinyin_9key: "9666494264524445",
  zh_CN_pinyin_full: "womenmingtianzaoshangkaihui",
};
const ROUNDS = getRoundCount(40);
const CANDIDATE_COUNT = 16;

const KEY_COUNT = 20;
/** A finger rests longer on a key than the picture of the pressed key takes. */
const KEY_PRESS_MS = 30;

export default async function benchmarkComposing(): Promise<void> {
  await compareWithLibrime();
  await compareWithPlainLetters();
}

/** A key with its candidates, through the phone's module and without it. */
async function compareWithLibrime(): Promise<void> {
  const engine = new RimeEngineModule();
  await engine.initialize();
  const { data: session = "" } = await engine.createSession();
  const librimeSession = librime.createSession();
  for (const [schema, sentence] of Object.entries(SENTENCES)) {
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
      [`${schema}, engine alone`, times.baseline],
      ["a key through the module", times.module],
    );
    printComparison(
      ["the last key, engine alone", lastKeys.baseline],
      ["through the module", lastKeys.module],
    );
  }
}

/** From the finger's release to the letter in the notes, with an engine and without. */
async function compareWithPlainLetters(): Promise<void> {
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
      // It opens with capitals.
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
  printComparison(["a letter of German", plain], ["a letter of Chinese", composed]);
  await phone.close();
}
