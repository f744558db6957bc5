import { spawnSync } from "node:child_process";
import { writeFileSync } from "node:fs";
import { resolve } from "node:path";
import { appIcons } from "../src/ui/icons/drawings/appIcons";
import { madeIcons } from "./icons/madeIcons";

const file = resolve(import.meta.dirname, "../src/ui/icons/appIcons.json");
writeFileSync(file, JSON.stringify(madeIcons(appIcons)));
spawnSync("npx", ["biome", "format", "--write", file], { stdio: "inherit" });
