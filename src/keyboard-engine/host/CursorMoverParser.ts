import { splitGraphemes } from "unicode-segmenter/grapheme";

/** How many presses of backspace take an emoji of at least so many UTF-16 units. */
export interface EmojiRule {
  readonly units: number;
  readonly presses: number;
}

/** Rich-text editors take an emoji whole, however many parts it is joined from. */
export const CURSOR_MOVE_RULES = {
  RICH_TEXT_EMOJI_4: { units: 4, presses: 1 },
  RICH_TEXT_EMOJI_2: { units: 2, presses: 1 },
} as const satisfies Record<string, EmojiRule>;

const SURROGATE = /[\ud800-\udfff]/;

/** Counts text as a host does that deletes it: one press for each character that a person sees. */
export class CursorMoverParser {
  readonly #emoji: readonly EmojiRule[];

  /** The first rule that fits an emoji counts it. */
  constructor({ emoji = [] }: { emoji?: readonly EmojiRule[] } = {}) {
    this.#emoji = emoji;
  }

  parseCountFromText(text: string): number {
    let presses = 0;
    for (const character of splitGraphemes(text)) {
      const rule =
        SURROGATE.test(character) && this.#emoji.find(({ units }) => character.length >= units);
      presses += rule ? rule.presses : 1;
    }
    return presses;
  }
}
