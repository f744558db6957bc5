import { splitGraphemes } from "unicode-segmenter/grapheme";

/** How many presses of backspace take an emoji of at least so many UTF-16 units. */
export interface EmojiRule {
  readonly minLength: number;
  readonly backspaceCount: number;
}

/** Rich-text editors take an emoji whole, however many parts it is joined from. */
export const CURSOR_MOVE_RULES = {
  RICH_TEXT_EMOJI_4: { minLength: 4, backspaceCount: 1 },
  RICH_TEXT_EMOJI_2: { minLength: 2, backspaceCount: 1 },
} as const satisfies Record<string, EmojiRule>;

const SURROGATE = /[\ud800-\udfff]/;

/** Counts text as a host does that deletes it: one press for each character that a person sees. */
export class CursorMoverParser {
  readonly #emojiRules: readonly EmojiRule[];

  /** The first rule that fits an emoji counts it. */
  constructor({ emoji = [] }: { emoji?: readonly EmojiRule[] } = {}) {
    this.#emojiRules = emoji;
  }

  parseCountFromText(text: string): number {
    let backspaceCount = 0;
    for (const character of splitGraphemes(text)) {
      const rule =
        SURROGATE.test(character) &&
        this.#emojiRules.find(({ minLength }) => character.length >= minLength);
      backspaceCount += rule ? rule.backspaceCount : 1;
    }
    return backspaceCount;
  }
}
