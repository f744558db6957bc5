import { expect, it } from "vitest";
import { RimeEngineModule } from "./RimeEngineModule";

async function typeKeys(schema: string, keys: string) {
  const engine = new RimeEngineModule();
  await engine.initialize();
  const { data: session = "" } = await engine.createSession();
  await engine.setSchema(session, schema);
  for (const key of keys) await engine.processChar(session, key);
  return { engine, session, response: await engine.getCandidates(session, 0, 1) };
}

it.each([
  ["きょうはいいてんきですね", "今日はいい天気ですね"],
  ["あしたのかいぎはさんじからです", "明日の会議は三時からです"],
  ["すこしおくれます", "少し遅れます"],
  ["なんじにおきますか", "何時に起きますか"],
  ["ともだちとえいがをみました", "友達と映画を見ました"],
  ["かさをもっていってください", "傘を持っていってください"],
  ["きのうはさむかったです", "昨日は寒かったです"],
  ["くるまでむかえにいきます", "車で迎えに行きます"],
  ["おへんじをおまちしています", "お返事をお待ちしています"],
  ["ごはんをたべましたか", "ご飯を食べましたか"],
  [
    "きょうはともだちとえいがをみてからしょくじをしてかえりましたあしたはしごとがあるのではやくねます",
    "今日は友達と映画を見てから食事をして帰りました明日は仕事があるので早く寝ます",
  ],
  ["きょう", "今日"],
  ["すまほ", "スマホ"],
  ["ただいま", "ただいま"],
  ["しんせつ", "親切"],
])("the first candidate for the typed kana %s is %s", async (reading, sentence) => {
  const { response } = await typeKeys("ja_JP_kana_12key_flick", reading);
  expect(response.data?.candidates[0]?.text).toBe(sentence);
});

it.each([
  ["zh_CN_pinyin_full", "mingtianjianmianba", "明天见面吧"],
  ["zh_CN_pinyin_9key", "642443265362", "你吃饭了吗"],
  ["zh_TW_pinyin_full", "chifanba", "吃飯吧"],
])(
  "with the input schema %s, the first candidate for the keys %s is %s",
  async (schema, keys, phrase) => {
    const { response } = await typeKeys(schema, keys);
    expect(response.data?.candidates[0]?.text).toBe(phrase);
  },
);

it("for Korean input, suggests only candidates that replace the whole typed word", async () => {
  const { engine, session } = await typeKeys("ko_KR_dubeolsik", "dkssu");
  const { data } = await engine.processChar(session, "d");
  expect(data?.candidates.map(({ text }) => text)).toEqual(["안녕"]);
  expect(data?.isLastPage).toBe(true);
});

it("suggests kanji, hiragana and katakana for Japanese input, with rare words on the second page", async () => {
  const { engine, session } = await typeKeys("ja_JP_kana_12key_flick", "こうしょう");
  const readPage = async (offset: number) => {
    const { data } = await engine.getCandidates(session, offset, 16);
    return data?.candidates.map(({ text }) => text) ?? [];
  };
  const words = [...(await readPage(0)), ...(await readPage(16))];
  expect(words).toEqual(
    expect.arrayContaining(["交渉", "こうしょう", "コウショウ", "高尚", "公証"]),
  );
  expect(new Set(words).size).toBe(words.length);
  const [first] = (await engine.getCandidates(session, 16, 1)).data?.candidates ?? [];
  const { data } = await engine.selectCandidate(session, first?.index ?? -1);
  expect(data?.commit).toBe(first?.text);
});

it("RimeEngineModule returns an error for an unknown input schema or a closed session", async () => {
  const { engine, session } = await typeKeys("en_US_qwerty", "hel");
  expect((await engine.setSchema(session, "zh_HK_cangjie")).code).not.toBe(0);
  expect((await engine.processChar(session, "p")).data?.composition.preedit).toBe("help");
  engine.disconnect();
  expect((await engine.processChar(session, "s")).code).not.toBe(0);
});
