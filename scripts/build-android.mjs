// Makes one Hermes bytecode bundle for each app, as an Android build packs it, and
// starts each as a phone would.
import { execFileSync } from "node:child_process";
import { mkdirSync, readFileSync, statSync } from "node:fs";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import Metro from "metro";
import { startOnPhone } from "./start-on-phone.mjs";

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

for (const app of ["main", "keyboard"]) {
  process.env.TALVORAN_APP = app;
  const config = await Metro.loadConfig({ config: "metro.config.cjs" });
  config.reporter = { update() {} };
  const script = join(FOLDER, `${app}.js`);
  const bundle = join(FOLDER, `${app}.android.bundle`);
  await Metro.runBuild(config, {
    entry: `src/apps/${app}/index.ts`,
    platform: "android",
    dev: false,
    // The bytecode compiler does that better.
    minify: false,
    out: script,
  }).catch((error) => {
    console.error(`The ${app} app does not build for Android: ${error.message}`);
    process.exit(1);
  });
  try {
    startOnPhone(readFileSync(script, "utf8"), script);
  } catch (error) {
    console.error(`The ${app} app does not start on a phone:`, error);
    process.exit(1);
  }
  execFileSync(hermesc, ["-emit-binary", "-O", "-w", "-out", bundle, script], { stdio: "inherit" });
  console.log(`${bundle}: ${(statSync(bundle).size / 1e6).toFixed(1)} MB`);
}
process.exit(0);
