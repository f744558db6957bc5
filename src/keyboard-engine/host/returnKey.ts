/** Names of the return key's actions. The index is the `returnType` that the host app reports. */
const RETURN_TYPE_TEXTS = [
  "return",
  "none",
  "go",
  "search",
  "send",
  "next",
  "done",
  "previous",
] as const;

export type ReturnTypeText = (typeof RETURN_TYPE_TEXTS)[number];

export function parseReturnTypeText(returnType = 0): ReturnTypeText {
  return RETURN_TYPE_TEXTS[returnType] ?? "return";
}

/**
 * Returns whether the return key is disabled. Go, Search and Send are disabled while the field is
 * empty.
 */
export function isReturnKeyShouldDisabled(returnType: number | undefined, hasText: boolean) {
  return !hasText && ["go", "search", "send"].includes(parseReturnTypeText(returnType));
}

export function isReturnKeyShouldHighlight(returnType?: number): boolean {
  return !["return", "none"].includes(parseReturnTypeText(returnType));
}
