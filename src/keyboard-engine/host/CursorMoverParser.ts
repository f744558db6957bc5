import { splitGraphemes } from "unicode-segmenter/grapheme";

/** Defines how many backspaces delete an emoji of at least `minLength` UTF-16 code units. */
export interface EmojiDeletionRule {
  readonly minLength: number;
  readonly backspaceCount: number;
}

/**
 * Rich-text editors delete an emoji with one backspace, even if it consists of several code points.
 */
export const CURSOR_MOVE_RULES = {
  RICH_TEXT_EMOJI_4: { minLength: 4, backspaceCount: 1 },
  RICH_TEXT_EMOJI_2: { minLength: 2, backspaceCount: 1 },
} as const satisfies Record<string, EmojiDeletionRule>;

const SURROGATE_PATTERN = /[\ud800-\udfff]/;

/**
 * Counts the backspaces needed to delete a string: one per grapheme cluster, unless an emoji rule
 * applies.
 */
export class CursorMoverParser {
  readonly #emojiRules: readonly EmojiDeletionRule[];

  /** If several rules match an emoji, the first one applies. */
  constructor({ emoji = [] }: { emoji?: readonly EmojiDeletionRule[] } = {}) {
    this.#emojiRules = emoji;
  }

  parseCountFromText(text: string): number {
    let backspaceCount = 0;
    for (const character of splitGraphemes(text)) {
      const rule =
        SURROGATE_PATTERN.test(character) &&
        this.#emojiRules.find(({ minLength }) => character.length >= minLength);
      backspaceCount += rule ? rule.backspaceCount : 1;
    }
    return backspaceCount;
  }
}
