import type { KeyDefinition } from "../../../input-methods/InputMethod";

export const labelOf = (item: KeyDefinition): string =>
  typeof item === "string" ? item : (item.label ?? item.value ?? item.type);
