import { execFileSync } from "node:child_process";
import { cpSync, existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createContext, Script } from "node:vm";

const PACKAGE = "scripts/onPhone/hermes";
const FOLDER = ".build/hermes";
const SYSTEMS = {
  linux: "linux64-bin/hermes",
  darwin: "osx-bin/hermes",
  win32: "win64-bin/hermes.exe",
};

const PHONE = readFileSync(new URL("engine.cjs", import.meta.url), "utf8");
const SCREEN = readFileSync(new URL("screen.cjs", import.meta.url), "utf8");

const UNHANDLED = "unhandled rejection";

/**
 * Lets an app draw its first page in a phone's own engine, as React Native does there.
 * Throws for what the script misses.
 */
export function startOnPhone(script, component) {
  // Without random numbers no dictation gets an id, and no request a signature.
  const then = `
    crypto.getRandomValues(new Uint8Array(16));
    Promise.reject(new Error("${UNHANDLED}"));
    drawOnPhone("${component}");`;
  const said = runOnPhone(script, SCREEN, then).trim().split("\n");
  const others = said.filter((line) => line !== "drawn" && line !== `reported: ${UNHANDLED}`);
  // React Native catches what an app throws, and only tells of it.
  if (others.length > 0) throw new Error(others.join("\n"));
  if (!said.includes("drawn")) throw new Error("No page comes, or one without its styles.");
  if (said.length < 2) throw new Error("The app doesn't report an unhandled promise rejection.");
}

/** The apps' own functions must answer there as they do in the tests. */
export function compareOnPhone(script) {
  const answers = runOnPhone(script).trim();
  const expected = [];
  const context = createContext({ print: (line) => expected.push(line) });
  new Script(PHONE + readFileSync(script, "utf8")).runInContext(context);
  if (answers !== expected.join("\n")) {
    throw new Error(`A phone answers\n${answers}\nand not\n${expected.join("\n")}`);
  }
}

function runOnPhone(script, before = "", then = "") {
  const file = `${script}.onPhone.js`;
  writeFileSync(file, [PHONE, before, readFileSync(script, "utf8"), then].join("\n"));
  // A script that never comes to rest would hold the build for ever.
  const options = { encoding: "utf8", timeout: 300_000 };
  return execFileSync(engine(), ["-w", "-Xmicrotask-queue", file], options);
}

/**
 * Installs the engine by itself, since it is large and only this build needs it. Its lock
 * file has the checksum.
 */
function engine() {
  const path = join(FOLDER, "node_modules/hermes-engine-cli", SYSTEMS[process.platform]);
  const installed = join(FOLDER, "package-lock.json");
  const isInstalled =
    existsSync(path) &&
    readFileSync(installed).equals(readFileSync(join(PACKAGE, "package-lock.json")));
  if (!isInstalled) {
    console.log("Installing a phone's script engine …");
    cpSync(PACKAGE, FOLDER, { recursive: true });
    const install = ["ci", "--no-audit", "--no-fund", "--prefix", FOLDER];
    execFileSync("npm", install, { shell: process.platform === "win32" });
  }
  return path;
}
