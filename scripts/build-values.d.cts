declare function buildValues(
  file?: string,
  environment?: Record<string, string | undefined>,
): Record<string, string>;
export = buildValues;
