import type { KeyDefinition, LongPressTable } from "../InputMethod";

/** "ß" has a capital of its own; the usual rules make "SS" of it. */
export const toKeyboardUppercase = (text: string): string =>
  text === "ß" ? "ẞ" : text.toUpperCase();

/** Adds the capital of every key that has one. */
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
