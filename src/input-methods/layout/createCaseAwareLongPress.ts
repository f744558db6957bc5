import type { KeyDefinition, LongPressTable } from "../InputMethod";

/** Converts a text to uppercase. `toUpperCase()` would convert "ß" to "SS" instead of "ẞ". */
export const toKeyboardUppercase = (text: string): string =>
  text === "ß" ? "ẞ" : text.toUpperCase();

/** Adds uppercase variants for each key, unless the table already has some. */
export function createCaseAwareLongPress(table: LongPressTable): LongPressTable {
  const uppercaseEntries = Object.entries(table).map(([key, items]) => [
    toKeyboardUppercase(key),
    items.map(uppercaseLongPressItem),
  ]);
  return { ...Object.fromEntries(uppercaseEntries), ...table };
}

function uppercaseLongPressItem(item: KeyDefinition): KeyDefinition {
  if (typeof item === "string") return toKeyboardUppercase(item);
  const { value, label } = item;
  return {
    ...item,
    ...(value !== undefined && { value: toKeyboardUppercase(value) }),
    ...(label !== undefined && { label: toKeyboardUppercase(label) }),
  };
}
