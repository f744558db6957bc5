const { readFileSync } = require("node:fs");
const { resolve } = require("node:path");

const DEVELOPMENT_SETTINGS_FILE = resolve(__dirname, "../development.env");

/**
 * Reads the build settings of the apps from a file. Environment variables with the same names
 * override the file's values.
 */
module.exports = function readBuildValues(
  file = process.env.BUILD_SETTINGS_FILE ?? DEVELOPMENT_SETTINGS_FILE,
  environment = process.env,
) {
  const values = {};
  for (const line of readFileSync(file, "utf8").split("\n")) {
    const [, name, value] = /^([A-Z0-9_]+)=(.*)$/.exec(line) ?? [];
    if (name) values[name] = environment[name] ?? value;
  }
  return values;
};
