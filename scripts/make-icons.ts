import { spawnSync } from "node:child_process";
import { writeFileSync } from "node:fs";
import { resolve } from "node:path";
import { appIcons } from "../src/ui/icons/drawings/appIcons";
import { keyboardIcons } from "../src/ui/icons/drawings/keyboardIcons";
import { madeIcons } from "./icons/madeIcons";

const folder = resolve(import.meta.dirname, "../src/ui/icons");
for (const [name, drawings] of Object.entries({ appIcons, keyboardIcons })) {
  writeFileSync(resolve(folder, `${name}.json`), JSON.stringify(madeIcons(drawings)));
}
spawnSync("npx", ["biome", "format", "--write", folder], { stdio: "inherit" });
