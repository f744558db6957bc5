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

const TEST_REJECTION_MESSAGE = "unhandled rejection";

/**
 * Runs an app in Hermes, the JavaScript engine on devices, until it has rendered its first screen.
 * Throws if the app prints an error or doesn't render a screen.
 */
export function checkFirstRender(script, component) {
  // Also checks that random numbers are available. The apps need them for the IDs of dictations and
  // for the signatures of requests.
  const startApp = `
    crypto.getRandomValues(new Uint8Array(16));
    Promise.reject(new Error("${TEST_REJECTION_MESSAGE}"));
    renderApp("${component}");`;
  const output = runInHermes(script, FAKE_RENDERER, startApp).trim().split("\n");
  const unexpectedLines = output.filter(
    (line) => line !== "rendered" && line !== `reported: ${TEST_REJECTION_MESSAGE}`,
  );
  // React Native catches and prints the errors that an app throws, so treat any other output as an
  // error.
  if (unexpectedLines.length > 0) throw new Error(unexpectedLines.join("\n"));
  if (!output.includes("rendered"))
    throw new Error("The app rendered no page, or a page without its styles.");
  if (output.length < 2) throw new Error("The app doesn't report an unhandled promise rejection.");
}

/**
 * Throws if the script's output differs between Hermes and Node. The apps' tests run in Node, so
 * they can't catch such differences.
 */
export function compareHermesWithNode(script) {
  const hermesOutput = runInHermes(script).trim();
  const nodeOutput = [];
  const context = createContext({ print: (line) => nodeOutput.push(line) });
  new Script(DEVICE_GLOBALS + readFileSync(script, "utf8")).runInContext(context);
  if (hermesOutput !== nodeOutput.join("\n")) {
    throw new Error(
      `The results differ. Hermes:\n${hermesOutput}\nNode:\n${nodeOutput.join("\n")}`,
    );
  }
}

function runInHermes(script, codeBefore = "", codeAfter = "") {
  const file = `${script}.hermes.js`;
  writeFileSync(
    file,
    [DEVICE_GLOBALS, codeBefore, readFileSync(script, "utf8"), codeAfter].join("\n"),
  );
  // Without a timeout, an endless script would block the build.
  const options = { encoding: "utf8", timeout: 300_000 };
  return execFileSync(installHermes(), ["-w", "-Xmicrotask-queue", file], options);
}

/**
 * Installs Hermes separately from the other packages, because it is large and only this build needs
 * it. npm verifies the download with the checksum in the lock file.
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
    console.log("Installing Hermes …");
    cpSync(PACKAGE_FOLDER, INSTALL_FOLDER, { recursive: true });
    const installArguments = ["ci", "--no-audit", "--no-fund", "--prefix", INSTALL_FOLDER];
    execFileSync("npm", installArguments, { shell: process.platform === "win32" });
  }
  return path;
}
