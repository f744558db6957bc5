import { expect, it } from "vitest";
import type { InputMethod, KeyboardLayoutView, KeyDefinition, KeyRecord } from "./InputMethod";
import { getAllInputMethods } from "./inputMethods";
import { japaneseInputMethod } from "./languages/japanese";
import {
  chineseHKCangjieInputMethod,
  chineseHKQuickInputMethod,
  chineseTWBopomofoInputMethod,
} from "./languages/traditionalChinese";

const ALL_INPUT_METHODS = [
  ...getAllInputMethods(),
  japaneseInputMethod,
  chineseHKCangjieInputMethod,
  chineseHKQuickInputMethod,
  chineseTWBopomofoInputMethod,
];

const toKeyRecord = (key: KeyDefinition): KeyRecord =>
  typeof key === "string" ? { type: "character", value: key } : key;

const getKeys = (view: KeyboardLayoutView): KeyRecord[] =>
  ("rows" in view ? view.rows.flat() : view.cells.map(({ key }) => key)).map(toKeyRecord);

it("lists each input method exactly once, starting with English", () => {
  const ids = getAllInputMethods().map(({ id }) => id);
  expect(ids).toEqual([...new Set(["ime:en-US:qwerty", ...ids])]);
});

it.each(ALL_INPUT_METHODS.map((method) => [method.id, method] as const))(
  "%s: the keyboard layout has no unreachable views or long-press variants",
  (_, method) => {
    const { views } = method.layout;
    const reachableViews = new Set(["alpha"]);
    for (const [name, view] of Object.entries(views)) {
      const keys = getKeys(view);
      const values = keys.filter(({ type }) => type !== "spacer").map(({ value }) => value);
      for (const { type, value = "", delegateKey } of keys) {
        if (type === "switchView") {
          expect(Object.keys(views), `${name}: no view "${value}" for its key`).toContain(value);
          reachableViews.add(value);
        }
        if (delegateKey === "backspace")
          expect(keys.map(({ type }) => type)).toContain("backspace");
        else if (delegateKey)
          expect(values, `${name}: no key for the touches of a spacer`).toContain(delegateKey);
      }
      const types = keys.map(({ type }) => type);
      expect(types, name).toEqual(expect.arrayContaining(["space", "backspace", "return"]));

      const typedValues = new Set(keys.flatMap(getTypedValues));
      const valuesWithVariants = Object.keys({
        ...view.longPress,
        ...("flickPress" in view && view.flickPress),
      });
      expect(
        valuesWithVariants.filter((value) => !typedValues.has(value)),
        `${name}: long-press variants without a key`,
      ).toEqual([]);
    }
    expect([...reachableViews].sort()).toEqual(Object.keys(views).sort());
  },
);

/** Returns what a key types without shift and with shift. */
const getTypedValues = ({ value = "", label, uppercaseValue }: KeyRecord): string[] => [
  value,
  uppercaseValue ?? (label === undefined ? value.toUpperCase() : value),
];

it.each<[string, (method: InputMethod) => unknown, unknown]>([
  ["ime:en-US:qwerty", getLongPressVariants("S"), "S ẞ Ś Š Ş Ș"],
  ["ime:en-US:qwerty", getLongPressVariants("I"), "I Ì Í Î Ï Ī Į I Ĩ Ǐ"],
  ["ime:tr-TR:qwerty", getLongPressVariants("I"), "I"],
  ["ime:ca:qwerty", getLongPressVariants("L"), "Ł L L·L"],
  ["ime:uk-UA:jcuken", getLongPressVariants("Ь"), "'"],
])(
  "%s: long-pressing a key while Shift is on shows its uppercase variants",
  (id, getVariants, expected) => {
    expect(getVariants(ALL_INPUT_METHODS.find((method) => method.id === id) as InputMethod)).toBe(
      expected,
    );
  },
);

function getLongPressVariants(key: string) {
  return ({ layout }: InputMethod) => layout.views.alpha?.longPress?.[key]?.join(" ");
}
