import { setTimeout } from "node:timers/promises";
import { startPhone } from "../e2e/PhoneInBrowser";
import { writeSentence } from "../phone/process/composing/libkkc";
import * as librime from "../phone/process/composing/librime";
import { toKeys } from "../phone/process/composing/schemas/kana";
import { RimeEngineModule } from "../phone/process/modules/RimeEngineModule";
import { compare, rounds } from "./report";

const SENTENCES = {
  en_US_qwerty: "internationalisations",
  ja_JP_kana_12key_flick: "あしたのかいぎはさんじからはじまります",
  ko_KR_dubeolsik: "dkssudgktpdyrkatkgkqslek",
  zh_CN_pinyin_9key: "9666494264524445",
  zh_CN_pinyin_full: "womenmingtianzaoshangkaihui",
};
const ROUNDS = rounds(40);
const CANDIDATES = 16;

const KEYS = 20;
/** A finger rests longer on a key than the picture of the pressed key takes. */
const HOLD = 30;

export default async function composing(): Promise<void> {
  await compareWithLibrime();
  await compareWithPlainLetters();
}

/** A key with its candidates, through the phone's module and without it. */
async function compareWithLibrime(): Promise<void> {
  const engine = new RimeEngineModule();
  await engine.initialize();
  const { data: session = "" } = await engine.createSession();
  const bare = librime.createSession();
  for (const [schema, sentence] of Object.entries(SENTENCES)) {
    await engine.setSchema(session, schema);
    librime.selectSchema(bare, schema);
    const times = { floor: [] as number[], module: [] as number[] };
    const lastKeys = { floor: [] as number[], module: [] as number[] };
    for (let round = 0; round < ROUNDS; round++) {
      let kana = "";
      for (const character of sentence) {
        const key = schema.startsWith("ja") ? toKeys(character) : character;
        const start = performance.now();
        librime.processKey(bare, key.charCodeAt(0), 0);
        librime.readContext(bare);
        librime.readCandidates(bare, 0, CANDIDATES);
        kana += character;
        if (schema.startsWith("ja")) writeSentence(kana.slice(-14), 5);
        const middle = performance.now();
        await engine.processChar(session, character);
        times.floor.push(middle - start);
        times.module.push(performance.now() - middle);
      }
      lastKeys.floor.push(times.floor.at(-1) ?? 0);
      lastKeys.module.push(times.module.at(-1) ?? 0);
      librime.clear(bare);
      await engine.processEscape(session);
    }
    compare([`${schema}, engine alone`, times.floor], ["a key through the module", times.module]);
    compare(
      ["the last key, engine alone", lastKeys.floor],
      ["through the module", lastKeys.module],
    );
  }
}

/** From the finger's release to the letter in the notes, with an engine and without. */
async function compareWithPlainLetters(): Promise<void> {
  const phone = await startPhone();
  const times: Record<string, number[]> = { "de-DE:qwertz": [], "zh-CN:pinyin_full": [] };
  for (let round = 0; round < 6; round++) {
    for (const [id, all] of Object.entries(times)) {
      await phone.showKeyboard(id);
      await phone.page.evaluate(() => {
        const found: number[] = [];
        Object.assign(window, { found });
        let released = 0;
        const frame = document.querySelector<HTMLIFrameElement>("iframe[title=Keyboard]");
        frame?.contentWindow?.addEventListener(
          "pointerup",
          () => {
            released = performance.now();
          },
          true,
        );
        document.querySelector(".notes textarea")?.addEventListener("input", () => {
          if (released) found.push(performance.now() - released);
          released = 0;
        });
      });
      // It opens with capitals.
      if (id.startsWith("de")) await phone.tap(await phone.key("Shift"));
      const keys = [await phone.key("n"), await phone.key("i")];
      for (let count = 0; count < KEYS; count++) {
        await phone.press(keys[count % 2] ?? { x: 0, y: 0 });
        await setTimeout(HOLD);
        await phone.lift();
      }
      all.push(
        ...(await phone.page.evaluate(() => (window as unknown as { found: number[] }).found)),
      );
    }
  }
  const [plain = [], composed = []] = Object.values(times);
  compare(["a letter of German", plain], ["a letter of Chinese", composed]);
  await phone.close();
}
