import { execFileSync } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createContext, Script } from "node:vm";

const FOLDER = ".build/hermes";
const SYSTEMS = {
  linux: "linux64-bin/hermes",
  darwin: "osx-bin/hermes",
  win32: "win64-bin/hermes.exe",
};

const PHONE = readFileSync(new URL("engine.cjs", import.meta.url), "utf8");

/** Starts an app's script in a phone's own engine. Throws for what the script misses there. */
export function startOnPhone(script) {
  // Without random numbers no dictation gets an id, and no request a signature.
  const complaints = runOnPhone(script, "crypto.getRandomValues(new Uint8Array(16));").trim();
  // React Native catches what an app's first lines throw, and only tells of it.
  if (complaints) throw new Error(complaints);
}

/** The apps' own functions must answer there as they do in the tests. */
export function compareOnPhone(script) {
  const answers = runOnPhone(script, "").trim();
  const expected = [];
  const context = createContext({ print: (line) => expected.push(line) });
  new Script(PHONE + readFileSync(script, "utf8")).runInContext(context);
  if (answers !== expected.join("\n")) {
    throw new Error(`A phone answers\n${answers}\nand not\n${expected.join("\n")}`);
  }
}

function runOnPhone(script, then) {
  const file = `${script}.onPhone.js`;
  writeFileSync(file, `${PHONE}\n${readFileSync(script, "utf8")}\n${then}`);
  return execFileSync(engine(), ["-w", "-Xmicrotask-queue", file], { encoding: "utf8" });
}

/** Only this build needs it, and it is large. */
function engine() {
  const path = join(FOLDER, "node_modules/hermes-engine-cli", SYSTEMS[process.platform]);
  if (!existsSync(path)) {
    console.log("Installing a phone's script engine …");
    mkdirSync(FOLDER, { recursive: true });
    writeFileSync(join(FOLDER, "package.json"), '{ "private": true }');
    const install = ["install", "hermes-engine-cli@0.12.0", "--no-audit", "--no-fund"];
    execFileSync("npm", [...install, "--prefix", FOLDER], { shell: process.platform === "win32" });
  }
  return path;
}
