import type { KeyDefinition } from "../../../input-methods/InputMethod";

export const getKeyLabel = (key: KeyDefinition): string =>
  typeof key === "string" ? key : (key.label ?? key.value ?? key.type);
