import { execFileSync } from "node:child_process";
import { cpSync, existsSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createContext, Script } from "node:vm";

const PACKAGE_FOLDER = "scripts/hermes/package";
const INSTALL_FOLDER = ".build/hermes";
const HERMES_PATHS = {
  linux: "linux64-bin/hermes",
  darwin: "osx-bin/hermes",
  win32: "win64-bin/hermes.exe",
};

const DEVICE_GLOBALS = readFileSync(new URL("deviceGlobals.cjs", import.meta.url), "utf8");
const FAKE_RENDERER = readFileSync(new URL("fakeRenderer.cjs", import.meta.url), "utf8");

const UNHANDLED_REJECTION = "unhandled rejection";

/**
 * Lets an app draw its first page in a phone's own engine, as React Native does there.
 * Throws for what the script misses.
 */
export function checkFirstRender(script, component) {
  // Without random numbers no dictation gets an id, and no request a signature.
  const startApp = `
    crypto.getRandomValues(new Uint8Array(16));
    Promise.reject(new Error("${UNHANDLED_REJECTION}"));
    renderApp("${component}");`;
  const output = runInHermes(script, FAKE_RENDERER, startApp).trim().split("\n");
  const unexpectedLines = output.filter(
    (line) => line !== "drawn" && line !== `reported: ${UNHANDLED_REJECTION}`,
  );
  // React Native catches what an app throws, and only tells of it.
  if (unexpectedLines.length > 0) throw new Error(unexpectedLines.join("\n"));
  if (!output.includes("drawn")) throw new Error("No page comes, or one without its styles.");
  if (output.length < 2) throw new Error("The app doesn't report an unhandled promise rejection.");
}

/** The apps' own functions must answer there as they do in the tests. */
export function compareWithNode(script) {
  const hermesOutput = runInHermes(script).trim();
  const nodeOutput = [];
  const context = createContext({ print: (line) => nodeOutput.push(line) });
  new Script(DEVICE_GLOBALS + readFileSync(script, "utf8")).runInContext(context);
  if (hermesOutput !== nodeOutput.join("\n")) {
    throw new Error(`A phone answers\n${hermesOutput}\nand not\n${nodeOutput.join("\n")}`);
  }
}

function runInHermes(script, codeBefore = "", codeAfter = "") {
  const file = `${script}.hermes.js`;
  writeFileSync(
    file,
    [DEVICE_GLOBALS, codeBefore, readFileSync(script, "utf8"), codeAfter].join("\n"),
  );
  // A script that never comes to rest would hold the build for ever.
  const options = { encoding: "utf8", timeout: 300_000 };
  return execFileSync(installHermes(), ["-w", "-Xmicrotask-queue", file], options);
}

/**
 * Installs the engine by itself, since it is large and only this build needs it. Its lock
 * file has the checksum.
 */
function installHermes() {
  const path = join(
    INSTALL_FOLDER,
    "node_modules/hermes-engine-cli",
    HERMES_PATHS[process.platform],
  );
  const installedLockFile = join(INSTALL_FOLDER, "package-lock.json");
  const isInstalled =
    existsSync(path) &&
    readFileSync(installedLockFile).equals(readFileSync(join(PACKAGE_FOLDER, "package-lock.json")));
  if (!isInstalled) {
    console.log("Installing a phone's script engine …");
    cpSync(PACKAGE_FOLDER, INSTALL_FOLDER, { recursive: true });
    const installArguments = ["ci", "--no-audit", "--no-fund", "--prefix", INSTALL_FOLDER];
    execFileSync("npm", installArguments, { shell: process.platform === "win32" });
  }
  return path;
}
