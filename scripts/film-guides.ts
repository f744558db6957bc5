/**
 * Makes the main app's guides from this phone's own settings and questions, so
 * that people meet there what they have just been shown: `npm run guides`.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { buildWeb } from "../phone/build";
import { drawPictures } from "./guides/drawPictures";
import { encodeVideo } from "./guides/encodeVideo";
import { BRANDS, type Brand, Stage } from "./guides/Stage";
import { COMMON_SCENES, SCENES, type Scene } from "./guides/scenes";

/** Of the screen in the guides' phone. */
const VIDEO = { width: 595, height: 808 };
const WIDTH = 400;

for (const folder of ["images", "videos"]) mkdirSync(`src/assets/${folder}`, { recursive: true });
await buildWeb();
const scale = VIDEO.width / WIDTH;
const stage = await Stage.open({ width: WIDTH, height: Math.round(VIDEO.height / scale) }, scale);
for (const [name, scene] of Object.entries(SCENES)) {
  for (const brand of Object.keys(BRANDS) as Brand[]) await film(`${name}_${brand}`, scene, brand);
}
for (const [name, scene] of Object.entries(COMMON_SCENES)) await film(name, scene, "android");
await drawPictures(stage);
await stage.close();

async function film(name: string, scene: Scene, brand: Brand): Promise<void> {
  const { frames } = await stage.play(scene, brand);
  const video = await encodeVideo(stage.page, frames, VIDEO);
  writeFileSync(`src/assets/videos/${name}.webm`, video);
  console.log(`${name}: ${Math.round(video.length / 1000)} KB`);
}
