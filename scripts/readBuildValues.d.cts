declare function readBuildValues(
  file?: string,
  environment?: Record<string, string | undefined>,
): Record<string, string>;
export = readBuildValues;
