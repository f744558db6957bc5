// Makes one Hermes bytecode bundle for each app, as an Android build packs it, and
// starts each as a phone would.
import { execFileSync } from "node:child_process";
import { mkdirSync, statSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import Metro from "metro";
import { compareOnPhone, startOnPhone } from "./onPhone/startOnPhone.mjs";

const require = createRequire(import.meta.url);
const FOLDER = ".build/android";
const SYSTEMS = { linux: "linux64-bin", darwin: "osx-bin", win32: "win64-bin" };
const hermesc = join(
  dirname(require.resolve("hermes-compiler/package.json")),
  "hermesc",
  SYSTEMS[process.platform],
  process.platform === "win32" ? "hermesc.exe" : "hermesc",
);

process.env.NODE_ENV = "production";
mkdirSync(FOLDER, { recursive: true });

/** What each app draws in its own window. */
const COMPONENTS = { main: "talvoran", keyboard: "keyboard" };

for (const [app, component] of Object.entries(COMPONENTS)) {
  const script = await build(app, `src/apps/${app}/index.ts`);
  await step(`Starting the ${app} app as a phone does`, () => startOnPhone(script, component));
  const bundle = join(FOLDER, `${app}.android.bundle`);
  const compile = ["-emit-binary", "-O", "-w", "-out", bundle, script];
  await step(`Compiling the ${app} app`, () =>
    execFileSync(hermesc, compile, { stdio: "inherit" }),
  );
  console.log(`${bundle}: ${(statSync(bundle).size / 1e6).toFixed(1)} MB`);
}
const functions = await build("keyboard", "scripts/onPhone/ownFunctions.ts", "ownFunctions");
await step("Comparing what the apps' own functions answer there", () => compareOnPhone(functions));
process.exit(0);

async function build(app, entry, name = app) {
  process.env.TALVORAN_APP = app;
  const config = await Metro.loadConfig({ config: "metro.config.cjs" });
  config.reporter = { update() {} };
  const out = join(FOLDER, `${name}.js`);
  // The bytecode compiler does better than the minifier.
  const options = { entry, out, platform: "android", dev: false, minify: false };
  await step(`Bundling ${entry}`, () => Metro.runBuild(config, options));
  return out;
}

async function step(doing, run) {
  console.log(`${doing} …`);
  try {
    await run();
  } catch (error) {
    console.error(`This has failed: ${error.message}`);
    process.exit(1);
  }
}
