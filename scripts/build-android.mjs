// Makes what an Android project packs: one Hermes bytecode bundle for each app, and their
// pictures and videos. Starts each app as a phone would.
import { execFileSync } from "node:child_process";
import { mkdirSync, readFileSync, rmSync, statSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import Metro from "metro";
import { checkBuildValues } from "./android/checkBuildValues.mjs";
import { checkResources, copyResources, writeKeepList } from "./android/resources.mjs";
import { compareOnPhone, startOnPhone } from "./onPhone/startOnPhone.mjs";

const require = createRequire(import.meta.url);
/** The folders of an Android source set. */
const BUNDLES = ".build/android/assets";
const RESOURCES = ".build/android/res";
const SCRIPTS = ".build/scripts";
const SYSTEMS = { linux: "linux64-bin", darwin: "osx-bin", win32: "win64-bin" };
const hermesc = join(
  dirname(require.resolve("hermes-compiler/package.json")),
  "hermesc",
  SYSTEMS[process.platform],
  process.platform === "win32" ? "hermesc.exe" : "hermesc",
);

process.env.NODE_ENV = "production";
await step("Checking the build values", checkBuildValues);
rmSync(".build/android", { recursive: true, force: true });
for (const folder of [BUNDLES, SCRIPTS]) mkdirSync(folder, { recursive: true });

/** What each app draws in its own window. */
const COMPONENTS = { main: "talvoran", keyboard: "keyboard" };

const allAssets = [];
for (const [app, component] of Object.entries(COMPONENTS)) {
  const { script, assets } = await build(app, `src/apps/${app}/index.ts`);
  await step(`Copying the pictures and videos of the ${app} app`, () => {
    copyResources(assets, RESOURCES);
    checkResources(readFileSync(script, "utf8"), RESOURCES);
  });
  allAssets.push(...assets);
  await step(`Starting the ${app} app as a phone does`, () => startOnPhone(script, component));
  const bundle = join(BUNDLES, `${app}.android.bundle`);
  const compile = ["-emit-binary", "-O", "-w", "-out", bundle, script];
  await step(`Compiling the ${app} app`, () =>
    execFileSync(hermesc, compile, { stdio: "inherit" }),
  );
  console.log(`${bundle}: ${(statSync(bundle).size / 1e6).toFixed(1)} MB`);
}
writeKeepList(allAssets, RESOURCES);
const functions = await build("keyboard", "scripts/onPhone/ownFunctions.ts", "ownFunctions");
await step("Comparing what the apps' own functions answer there", () =>
  compareOnPhone(functions.script),
);
process.exit(0);

async function build(app, entry, name = app) {
  process.env.TALVORAN_APP = app;
  const config = await Metro.loadConfig({ config: "metro.config.cjs" });
  config.reporter = { update() {} };
  const script = join(SCRIPTS, `${name}.js`);
  // The bytecode compiler does better than the minifier.
  const options = { entry, out: script, platform: "android", dev: false, minify: false };
  const { assets } = await step(`Bundling ${entry}`, () =>
    Metro.runBuild(config, { ...options, assets: true }),
  );
  return { script, assets };
}

async function step(doing, run) {
  console.log(`${doing} …`);
  try {
    return await run();
  } catch (error) {
    console.error(`This has failed: ${error.message}`);
    process.exit(1);
  }
}
