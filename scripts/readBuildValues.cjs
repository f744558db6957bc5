const { readFileSync } = require("node:fs");
const { resolve } = require("node:path");

const DEVELOPMENT_SETTINGS_FILE = resolve(__dirname, "../development.env");

/**
 * The build settings of the apps: those of the settings file, each replaced by
 * the environment's where that has one.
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
