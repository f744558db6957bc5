import { spawnSync } from "node:child_process";
import { writeFileSync } from "node:fs";
import { resolve } from "node:path";
import { appIcons } from "../src/ui/icons/drawings/appIcons";
import { keyboardIcons } from "../src/ui/icons/drawings/keyboardIcons";
import { generateIcons } from "./icons/generateIcons";

const iconFolder = resolve(import.meta.dirname, "../src/ui/icons");
for (const [name, drawings] of Object.entries({ appIcons, keyboardIcons })) {
  writeFileSync(resolve(iconFolder, `${name}.json`), JSON.stringify(generateIcons(drawings)));
}
spawnSync("npx", ["biome", "format", "--write", iconFolder], { stdio: "inherit" });
