// Installs the npm packages. With the argument `start` or `test`, also installs the Debian packages
// that the simulator or the tests need. This is plain JavaScript that imports no packages, because
// it runs before anything is installed.
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";

/** Debian packages for each argument. The tests also need those of `start`. */
const DEBIAN_PACKAGES = {
  start: [
    { name: "libopus0", for: "recording" },
    { name: "pocketsphinx", for: "speech recognition" },
    { name: "pocketsphinx-en-us", for: "speech recognition" },
    { name: "opus-tools", for: "speech recognition" },
    // Also installs librime, whose package name depends on the Debian release.
    { name: "librime-bin", for: "word suggestions" },
    { name: "rime-prelude", for: "word suggestions" },
    { name: "rime-essay", for: "word suggestions" },
    { name: "rime-data-luna-pinyin", for: "word suggestions" },
    { name: "wamerican", for: "word suggestions" },
    { name: "skkdic", for: "word suggestions" },
    { name: "libkkc2", for: "typing Japanese sentences" },
    { name: "fonts-droid-fallback", for: "Chinese and Japanese characters" },
    { name: "fonts-nanum", for: "Korean characters" },
    { name: "fonts-vlgothic", for: "symbols such as ㊀" },
    { name: "fonts-noto-color-emoji", for: "emoji" },
    { name: "fonts-noto-core", for: "Indic, Ethiopic and Thai characters" },
  ],
  test: [{ name: "flite", for: "generating speech for the tests" }],
};

/** npm's own list of the installed packages. */
const INSTALLED_PACKAGES_FILE = "node_modules/.package-lock.json";

const purpose = process.argv[2];
checkNode();
installNodePackages();
if (purpose === "start") installDebianPackages(DEBIAN_PACKAGES.start);
if (purpose === "test") {
  installDebianPackages([
    ...DEBIAN_PACKAGES.start,
    ...DEBIAN_PACKAGES.test,
    ...getBrowserPackages(),
  ]);
}

function checkNode() {
  const requiredVersion = JSON.parse(readFileSync("package.json", "utf8")).engines.node.replace(
    ">=",
    "",
  );
  const { node } = process.versions;
  if (node.localeCompare(requiredVersion, "en", { numeric: true }) >= 0) return;
  console.error(`Talvoran needs Node ${requiredVersion} or newer, but this is Node ${node}.`);
  process.exit(1);
}

function installNodePackages() {
  if (hasNodePackages()) return;
  // Use `npm ci` only for the first installation. It deletes the existing packages, and some of
  // them take a minute to compile.
  const isFirstInstall = !existsSync(INSTALLED_PACKAGES_FILE);
  console.log(
    `Installing the npm packages${isFirstInstall ? " (about a minute, only the first time)" : ""} …`,
  );
  const command = isFirstInstall ? "ci" : "install";
  // Without `--no-save`, npm would also change package-lock.json.
  const options = ["--no-save", "--no-audit", "--no-fund", "--loglevel=error"];
  const result = spawnSync("npm", [command, ...options], { stdio: "inherit" });
  if (result.status === 0) return;
  console.error(`The npm packages could not be installed. Run \`npm ${command}\` to see why.`);
  process.exit(1);
}

function hasNodePackages() {
  if (!existsSync(INSTALLED_PACKAGES_FILE)) return false;
  const installed = JSON.parse(readFileSync(INSTALLED_PACKAGES_FILE, "utf8")).packages;
  const expected = JSON.parse(readFileSync("package-lock.json", "utf8")).packages;
  return Object.entries(expected).every(
    ([path, { version, optional }]) =>
      path === "" || optional || installed[path]?.version === version,
  );
}

function installDebianPackages(packages) {
  const installed = getInstalledDebianPackages(packages.map((item) => item.name));
  if (installed === null) {
    console.warn(
      "Dictation and word suggestions need Debian packages, which can't be installed on this system. Run `docker compose up` to start the phone simulator with all of them.",
    );
    return;
  }
  const missing = packages.filter((item) => !installed.has(item.name));
  if (missing.length === 0) return;

  const names = missing.map((item) => item.name);
  const command = `apt-get install -y --no-install-recommends ${names.join(" ")}`;
  if (process.getuid?.() === 0) {
    console.log(`Installing ${names.join(", ")} …`);
    if (
      runAptGet(["update", "-qq"]) &&
      runAptGet(["install", "-y", "-qq", "--no-install-recommends", ...names])
    )
      return;
  }
  const uses = [...new Set(missing.map((item) => item.for))].join(", ");
  console.error(
    `Some Debian packages are missing. They are needed for: ${uses}. Install them and try again:\n  sudo ${command}`,
  );
  if (purpose === "test") process.exitCode = 1;
}

/**
 * Returns Debian's browser package if the tests need it. If there is no browser and no such
 * package, prints how to install a browser.
 */
function getBrowserPackages() {
  const path = process.env.CHROMIUM_PATH ?? "/usr/bin/chromium";
  if (existsSync(path)) return [];
  if (!process.env.CHROMIUM_PATH && isDebian())
    return [{ name: "chromium", for: "the browser tests" }];
  console.error(
    `The tests need Chromium or Chrome, but there is no browser at ${path}. Install Chrome, then run: CHROMIUM_PATH=/usr/bin/google-chrome npm test`,
  );
  process.exitCode = 1;
  return [];
}

/**
 * Whether Debian's Chromium package is available. Ubuntu and its derivatives don't have it,
 * although they also mention Debian in `ID_LIKE`.
 */
function isDebian() {
  const file = "/etc/os-release";
  const names = existsSync(file) ? readFileSync(file, "utf8").match(/^ID(_LIKE)?=.*$/gm) : null;
  return /debian/.test(names) && !/ubuntu/.test(names);
}

/**
 * Returns the packages in `names` that are installed, or null if the system doesn't use Debian
 * packages.
 */
function getInstalledDebianPackages(names) {
  const query = spawnSync(
    "dpkg-query",
    ["-W", "-f", "${Package} ${db:Status-Status}\n", ...names],
    {
      encoding: "utf8",
    },
  );
  if (query.error) return null;
  return new Set(
    query.stdout
      .split("\n")
      .filter((line) => line.endsWith(" installed"))
      .map((line) => line.split(" ")[0]),
  );
}

function runAptGet(args) {
  const result = spawnSync("apt-get", args, {
    encoding: "utf8",
    env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
  });
  if (result.status === 0) return true;
  console.error(result.stderr);
  return false;
}
