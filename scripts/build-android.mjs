// Creates the files that an Android project needs: a Hermes bytecode bundle for each app, and the
// apps' images and videos. Also checks that each app starts in Hermes, the JavaScript engine on
// devices.
import { execFileSync } from "node:child_process";
import { mkdirSync, readFileSync, rmSync, statSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import Metro from "metro";
import { checkBuildValues } from "./android/checkBuildValues.mjs";
import { checkResources, copyResources, writeKeepList } from "./android/resources.mjs";
import { checkFirstRender, compareHermesWithNode } from "./hermes/runInHermes.mjs";

const require = createRequire(import.meta.url);
/** Output folders with the structure of an Android source set. */
const BUNDLE_FOLDER = ".build/android/assets";
const RESOURCE_FOLDER = ".build/android/res";
const SCRIPT_FOLDER = ".build/scripts";
const HERMESC_FOLDERS = { linux: "linux64-bin", darwin: "osx-bin", win32: "win64-bin" };
const hermesc = join(
  dirname(require.resolve("hermes-compiler/package.json")),
  "hermesc",
  HERMESC_FOLDERS[process.platform],
  process.platform === "win32" ? "hermesc.exe" : "hermesc",
);

process.env.NODE_ENV = "production";
await runStep("Checking the build values", checkBuildValues);
rmSync(".build/android", { recursive: true, force: true });
for (const folder of [BUNDLE_FOLDER, SCRIPT_FOLDER]) mkdirSync(folder, { recursive: true });

/** The root component that each app registers with React Native. */
const ROOT_COMPONENTS = { main: "talvoran", keyboard: "keyboard" };

const allAssets = [];
for (const [app, component] of Object.entries(ROOT_COMPONENTS)) {
  const { script, assets } = await bundleScript(app, `src/apps/${app}/index.ts`);
  await runStep(`Copying the images and videos of the ${app} app`, () => {
    copyResources(assets, RESOURCE_FOLDER);
    checkResources(readFileSync(script, "utf8"), RESOURCE_FOLDER);
  });
  allAssets.push(...assets);
  await runStep(`Starting the ${app} app in Hermes`, () => checkFirstRender(script, component));
  const bundle = join(BUNDLE_FOLDER, `${app}.android.bundle`);
  const compilerArguments = ["-emit-binary", "-O", "-w", "-out", bundle, script];
  await runStep(`Compiling the ${app} app`, () =>
    execFileSync(hermesc, compilerArguments, { stdio: "inherit" }),
  );
  console.log(`${bundle}: ${(statSync(bundle).size / 1e6).toFixed(1)} MB`);
}
writeKeepList(allAssets, RESOURCE_FOLDER);
const engineComparison = await bundleScript(
  "keyboard",
  "scripts/hermes/engineComparison.ts",
  "engineComparison",
);
await runStep("Comparing the results of the apps' functions in Hermes and in Node", () =>
  compareHermesWithNode(engineComparison.script),
);
process.exit(0);

async function bundleScript(app, entry, name = app) {
  process.env.BUNDLED_APP = app;
  const config = await Metro.loadConfig({ config: "metro.config.cjs" });
  config.reporter = { update() {} };
  const script = join(SCRIPT_FOLDER, `${name}.js`);
  // Leave the optimisation to Hermes's bytecode compiler.
  const options = { entry, out: script, platform: "android", dev: false, minify: false };
  const { assets } = await runStep(`Bundling ${entry}`, () =>
    Metro.runBuild(config, { ...options, assets: true }),
  );
  return { script, assets };
}

async function runStep(description, action) {
  console.log(`${description} …`);
  try {
    return await action();
  } catch (error) {
    console.error(`This step failed: ${error.message}`);
    process.exit(1);
  }
}
