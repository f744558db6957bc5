import type { KeyDefinition, LongPressTable } from "../InputMethod";

/** Converts text to uppercase, including "ß" to "ẞ". `toUpperCase()` would return "SS". */
export const toKeyboardUppercase = (text: string): string =>
  text === "ß" ? "ẞ" : text.toUpperCase();

/**
 * Adds uppercase long-press characters for each key. Existing uppercase entries aren't replaced.
 */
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
