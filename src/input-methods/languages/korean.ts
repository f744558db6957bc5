import type { InputMethod, KeyRecord, LongPressTable } from "../InputMethod";
import { COMPOSING_BEHAVIORS } from "../layout/composingBehaviors";
import { bottomRow } from "../layout/functionKeys";
import { composing } from "../layout/identity";
import { type LetterRows, letterRows } from "../layout/letterRows";
import { secondaryLayout } from "../layout/secondaryLayouts";
import { characters } from "../layout/texts";

/** The letter that the engine composes, the one on the key, and the one with shift. */
const ROWS: LetterRows = [
  "qㅂㅃ wㅈㅉ eㄷㄸ rㄱㄲ tㅅㅆ yㅛ uㅕ iㅑ oㅐㅒ pㅔㅖ",
  "aㅁ sㄴ dㅇ fㄹ gㅎ hㅗ jㅓ kㅏ lㅣ",
  "zㅋ xㅌ cㅊ vㅍ bㅠ nㅜ mㅡ",
];

/** The lowest vowels would stand too deep in their keys. */
const RAISED = "ㅠㅜㅡ";

const OUTER = { switchLabel: "한글", outerFlex: 1, bottomFlex: 2.3 };

export const koreanInputMethod: InputMethod = {
  ...composing("ko-KR", "dubeolsik"),
  shortLabel: "한",
  displayLanguage: "Korean",
  displayVariant: "2 Set",
  layout: {
    views: {
      alpha: {
        rows: [
          ...letterRows(ROWS, { typesInMargins: true }, toKey),
          bottomRow("numeric", "123", OUTER.bottomFlex),
        ],
        longPress: shiftedLetters(),
        longPressVariantUsesRime: true,
      },
      numeric: secondaryLayout(
        "symbol",
        ["1 2 3 4 5 6 7 8 9 0", '- / : ; ( ) ₩ & @ "', ". ， ？ ！ ’"].map(characters),
        OUTER,
      ),
      symbol: secondaryLayout(
        "numeric",
        ["[ ] { } # % ^ * + =", "_ \\ | ~ < > $ £ ¥ •", ". ， ？ ！ ’"].map(characters),
        OUTER,
      ),
    },
  },
  behaviors: {
    ...COMPOSING_BEHAVIORS,
    spaceSelectsFirstCandidate: false,
    spaceSelectsWithInsertSpace: true,
  },
};

function toKey([value = "", label = "", shifted]: string): KeyRecord {
  return {
    ...letter(value, label),
    ...(shifted && { uppercaseValue: value.toUpperCase(), uppercaseLabel: shifted }),
  };
}

function letter(value: string, label: string): KeyRecord {
  const transform = RAISED.includes(label) ? [{ translateY: -5 }] : undefined;
  return { type: "character", value, label, props: { labelStyle: { fontSize: 25, transform } } };
}

/** A held key offers both its letters. */
function shiftedLetters(): LongPressTable {
  const keys = ROWS.flatMap(characters).filter(([, , shifted]) => shifted);
  return Object.fromEntries(
    keys.map(([value = "", label = "", shifted = ""]) => [
      value,
      [letter(value, label), letter(value.toUpperCase(), shifted)],
    ]),
  );
}
