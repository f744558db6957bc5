// Installs what a command needs and is not there yet: always npm's packages, and for
// `start` and `test` also Debian's. Plain JavaScript without imports from npm, because
// it runs before anything is installed.
import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";

/** Debian packages by the command that needs them; the tests need the phone's too. */
const DEBIAN_PACKAGES = {
  start: [
    { name: "libopus0", for: "recording" },
    { name: "pocketsphinx", for: "the speech recogniser" },
    { name: "pocketsphinx-en-us", for: "the speech recogniser" },
    { name: "opus-tools", for: "the speech recogniser" },
    // It brings the library, whose own package has another name in each release.
    { name: "librime-bin", for: "typing with candidates" },
    { name: "rime-prelude", for: "typing with candidates" },
    { name: "rime-essay", for: "typing with candidates" },
    { name: "rime-data-luna-pinyin", for: "typing with candidates" },
    { name: "wamerican", for: "typing with candidates" },
    { name: "skkdic", for: "typing with candidates" },
    { name: "libkkc2", for: "Japanese sentences" },
    { name: "fonts-droid-fallback", for: "Chinese and Japanese letters" },
    { name: "fonts-nanum", for: "Korean letters" },
    { name: "fonts-vlgothic", for: "Chinese and Japanese signs such as ㊀" },
    { name: "fonts-noto-color-emoji", for: "emoji" },
    { name: "fonts-noto-core", for: "Indian, Ethiopian and Thai letters" },
  ],
  test: [{ name: "flite", for: "the spoken sentences of the tests" }],
};

/** The list that npm itself keeps of what it has installed. */
const INSTALLED_PACKAGES_FILE = "node_modules/.package-lock.json";

const npmScript = process.argv[2];
checkNode();
installNodePackages();
if (npmScript === "start") installDebianPackages(DEBIAN_PACKAGES.start);
if (npmScript === "test") {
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
  console.error(`Talvoran needs Node ${requiredVersion} or newer; this is ${node}.`);
  process.exit(1);
}

function installNodePackages() {
  if (hasNodePackages()) return;
  // What is there already stays: some packages take a minute to compile.
  const isFirstInstall = !existsSync(INSTALLED_PACKAGES_FILE);
  console.log(
    `Installing the npm packages${isFirstInstall ? " (about a minute, only this once)" : ""} …`,
  );
  const command = isFirstInstall ? "ci" : "install";
  // Otherwise npm also rewrites package-lock.json in its own way.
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
      "Dictating and composing need libraries of Debian, which this system does not have. `docker compose up` starts the phone with all of them.",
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
  console.error(`Missing for ${uses}. Install it, then start again:\n  sudo ${command}`);
  if (npmScript === "test") process.exitCode = 1;
}

/** Whatever browser is there will do, and not every system has a package of Chromium. */
function getBrowserPackages() {
  const path = process.env.CHROMIUM_PATH ?? "/usr/bin/chromium";
  if (existsSync(path)) return [];
  if (!process.env.CHROMIUM_PATH && isDebian())
    return [{ name: "chromium", for: "the browser tests" }];
  console.error(
    `The tests need Chromium or Chrome, and there is none at ${path}. Install Chrome, then type: CHROMIUM_PATH=/usr/bin/google-chrome npm test`,
  );
  process.exitCode = 1;
  return [];
}

/** Ubuntu and its relatives call themselves relatives of Debian too. */
function isDebian() {
  const file = "/etc/os-release";
  const names = existsSync(file) ? readFileSync(file, "utf8").match(/^ID(_LIKE)?=.*$/gm) : null;
  return /debian/.test(names) && !/ubuntu/.test(names);
}

/** The installed ones among `names`, or null where there is no dpkg. */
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
