const { readFileSync } = require("node:fs");
const { resolve } = require("node:path");

/**
 * The build settings of the apps: those of the settings file, each replaced by
 * the environment's where that has one.
 */
module.exports = function buildValues() {
  const file = process.env.BUILD_SETTINGS ?? resolve(__dirname, "../development.env");
  const values = {};
  for (const line of readFileSync(file, "utf8").split("\n")) {
    const [, name, value] = /^([A-Z0-9_]+)=(.*)$/.exec(line) ?? [];
    if (name) values[name] = process.env[name] ?? value;
  }
  return values;
};
