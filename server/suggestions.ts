/**
 * `code` contains the keys to type, `text` is the suggested word, and `followUps` lists words that
 * often follow it, separated by spaces.
 */
type SuggestionEntry = readonly [code: string, text: string, followUps?: string];

const SUGGESTIONS: Record<string, readonly SuggestionEntry[]> = {
  "en-US": [
    ["tomorrow", "tomorrow", "morning evening"],
    ["thank", "thank", "you"],
    ["thanks", "thanks", "for"],
    ["thankful", "thankful", "for"],
    ["meeting", "meeting", "at room"],
    ["morning", "morning"],
    ["see", "see", "you"],
    ["seeyou", "see you", "soon tomorrow"],
    ["sorry", "sorry", "for about"],
    ["talvoran", "Talvoran"],
    ["because", "because", "of"],
    ["onmyway", "on my way"],
    ["asap", "as soon as possible"],
    ["birthday", "birthday", "party"],
    ["weekend", "weekend"],
    ["where", "where", "are is"],
    ["whenever", "whenever", "you"],
  ],
  "zh-CN": [
    ["nihao", "你好", "吗 ，"],
    ["nihaoma", "你好吗", "？"],
    ["nimen", "你们", "好 都"],
    ["women", "我们", "一起 的"],
    ["xiexie", "谢谢", "你 大家"],
    ["xiexieni", "谢谢你", "的 ！"],
    ["mingtian", "明天", "见 早上"],
    ["mingtianjian", "明天见", "！"],
    ["jintian", "今天", "晚上 天气"],
    ["kaihui", "开会", "了 吗"],
    ["meiwenti", "没问题", "！"],
    ["xinkule", "辛苦了", "！"],
    ["zaijian", "再见", "！"],
    ["zaoshanghao", "早上好", "！"],
    ["wanan", "晚安", "！"],
    ["shenme", "什么", "时候 意思"],
    ["shenmeshihou", "什么时候", "有空"],
    ["duibuqi", "对不起", "，"],
    ["yiqichifan", "一起吃饭", "吧"],
    ["shengrikuaile", "生日快乐", "！"],
  ],
  "zh-TW": [
    ["nihao", "你好", "嗎 ，"],
    ["nihaoma", "你好嗎", "？"],
    ["nimen", "你們", "好 都"],
    ["women", "我們", "一起 的"],
    ["xiexie", "謝謝", "你 大家"],
    ["mingtian", "明天", "見 早上"],
    ["mingtianjian", "明天見", "！"],
    ["jintian", "今天", "晚上 天氣"],
    ["meiwenti", "沒問題", "！"],
    ["xinkule", "辛苦了", "！"],
    ["zaoan", "早安", "！"],
    ["wanan", "晚安", "！"],
    ["buhaoyisi", "不好意思", "，"],
    ["shenme", "什麼", "時候 意思"],
    ["shengrikuaile", "生日快樂", "！"],
  ],
  "ja-JP": [
    ["ありがとう", "ありがとう", "ございます"],
    ["ありがとうございます", "ありがとうございます", "。"],
    ["おはよう", "おはよう", "ございます"],
    ["おはようございます", "おはようございます", "。"],
    ["おつかれさま", "お疲れ様", "です でした"],
    ["おつかれさまです", "お疲れ様です", "。"],
    ["よろしく", "よろしく", "お願いします"],
    ["よろしくおねがいします", "よろしくお願いします", "。"],
    ["あした", "明日", "の は"],
    ["きょう", "今日", "は の"],
    ["かいぎ", "会議", "は の"],
    ["すみません", "すみません", "、"],
    ["りょうかい", "了解", "です しました"],
    ["たんじょうび", "誕生日", "おめでとう"],
    ["またあした", "また明日", "。"],
  ],
  "ko-KR": [
    ["dkssud", "안녕", "하세요"],
    ["dkssudgktpdy", "안녕하세요", "!"],
    ["rkatkgkqslek", "감사합니다", "!"],
    ["rhakqtmqslek", "고맙습니다", "!"],
    ["whlthdgkqslek", "죄송합니다", "."],
    ["rhoscksgdkdy", "괜찮아요", "?"],
    ["tkfkdgody", "사랑해요", "!"],
    ["dkfrpttmqslek", "알겠습니다", "."],
    ["sodlf", "내일", "봐요 아침"],
    ["dhsmf", "오늘", "저녁 날씨"],
    ["wlrma", "지금", "어디예요"],
    ["djeldpdy", "어디예요", "?"],
    ["wjatla", "점심", "먹었어요"],
    ["wnakf", "주말", "잘"],
    ["cnrgkgkqslek", "축하합니다", "!"],
    ["wkatlaksdy", "잠시만요", "."],
    ["tnrhgktuttmqslek", "수고하셨습니다", "!"],
  ],
};

const MAX_SUGGESTIONS = 8;

/** The digit on a phone keypad for each letter from "a" to "z". */
const KEYPAD_DIGITS = "22233344455566677778889999";

const toKeypadDigits = (code: string) =>
  code.replace(/[a-z]/g, (letter) => KEYPAD_DIGITS.charAt(letter.charCodeAt(0) - 97));

/** Returns the words whose code begins with the input, the shortest code first. */
export function getSuggestions(input: string, locale: string, inputMethod: string) {
  const toTypedKeys = inputMethod === "pinyin_9key" ? toKeypadDigits : (code: string) => code;
  const entries = (Object.hasOwn(SUGGESTIONS, locale) ? SUGGESTIONS[locale] : undefined) ?? [];
  const matches = entries
    .filter(([code]) => input !== "" && toTypedKeys(code).startsWith(toTypedKeys(input)))
    .sort(([a], [b]) => a.length - b.length)
    .slice(0, MAX_SUGGESTIONS);
  return {
    candidates: matches.map(([code, text]) => ({ text, code })),
    follow_ups: Object.fromEntries(
      matches.flatMap(([, text, followUps]) => (followUps ? [[text, followUps.split(" ")]] : [])),
    ),
  };
}
