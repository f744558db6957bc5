declare function buildValues(): Record<string, string>;
export = buildValues;
