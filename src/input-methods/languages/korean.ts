import type { InputMethod, KeyRecord, LongPressTable } from "../InputMethod";
import { COMPOSING_BEHAVIORS } from "../layout/composingBehaviors";
import { createBottomRow } from "../layout/functionKeys";
import { createInputMethodIdentityWithEngine } from "../layout/inputMethodIdentity";
import { createLetterRows, type LetterRows } from "../layout/letterRows";
import { parseCharacters } from "../layout/parseCharacters";
import { createSecondaryLayout } from "../layout/secondaryLayouts";

/**
 * Each key has two or three characters: the Latin letter for the engine, the Korean letter on the
 * key and, for some keys, the Korean letter with shift.
 */
const LETTER_ROWS: LetterRows = [
  "qㅂㅃ wㅈㅉ eㄷㄸ rㄱㄲ tㅅㅆ yㅛ uㅕ iㅑ oㅐㅒ pㅔㅖ",
  "aㅁ sㄴ dㅇ fㄹ gㅎ hㅗ jㅓ kㅏ lㅣ",
  "zㅋ xㅌ cㅊ vㅍ bㅠ nㅜ mㅡ",
];

/** Vowels whose labels are moved up, because they would otherwise appear too low on their keys. */
const RAISED_VOWELS = "ㅠㅜㅡ";

const SECONDARY_LAYOUT_OPTIONS = { switchLabel: "한글", outerKeyFlex: 1, bottomRowFlex: 2.3 };

export const koreanInputMethod: InputMethod = {
  ...createInputMethodIdentityWithEngine("ko-KR", "dubeolsik"),
  shortLabel: "한",
  displayLanguage: "Korean",
  displayVariant: "2 Set",
  layout: {
    views: {
      alpha: {
        rows: [
          ...createLetterRows(LETTER_ROWS, { hasTouchableMargins: true }, toKey),
          createBottomRow("numeric", "123", SECONDARY_LAYOUT_OPTIONS.bottomRowFlex),
        ],
        longPress: createShiftedLongPress(),
        longPressVariantUsesRime: true,
      },
      numeric: createSecondaryLayout(
        "symbol",
        ["1 2 3 4 5 6 7 8 9 0", '- / : ; ( ) ₩ & @ "', ". ， ？ ！ ’"].map(parseCharacters),
        SECONDARY_LAYOUT_OPTIONS,
      ),
      symbol: createSecondaryLayout(
        "numeric",
        ["[ ] { } # % ^ * + =", "_ \\ | ~ < > $ £ ¥ •", ". ， ？ ！ ’"].map(parseCharacters),
        SECONDARY_LAYOUT_OPTIONS,
      ),
    },
  },
  behaviors: {
    ...COMPOSING_BEHAVIORS,
    spaceSelectsFirstCandidate: false,
    spaceSelectsWithInsertSpace: true,
  },
};

function toKey([value = "", label = "", shiftedLabel]: string): KeyRecord {
  return {
    ...createLetterKey(value, label),
    ...(shiftedLabel && { uppercaseValue: value.toUpperCase(), uppercaseLabel: shiftedLabel }),
  };
}

function createLetterKey(value: string, label: string): KeyRecord {
  const transform = RAISED_VOWELS.includes(label) ? [{ translateY: -5 }] : undefined;
  return { type: "character", value, label, props: { labelStyle: { fontSize: 25, transform } } };
}

/** Makes a long press offer both letters of a key: the one without shift and the one with shift. */
function createShiftedLongPress(): LongPressTable {
  const keys = LETTER_ROWS.flatMap(parseCharacters).filter(([, , shiftedLabel]) => shiftedLabel);
  return Object.fromEntries(
    keys.map(([value = "", label = "", shiftedLabel = ""]) => [
      value,
      [createLetterKey(value, label), createLetterKey(value.toUpperCase(), shiftedLabel)],
    ]),
  );
}
